import { own } from '../core/own.ts'
import { dates } from '../ui/dates.ts'

/** What comes with a single stamp of a card. */
interface MidpointOffer {
  /** Markup. */
  title?: string
  /** Stands in the stamp's place, instead of its number. */
  titleShort?: string
}

type Given = Record<string, unknown>

/** What coupons and stamp cards have in common, read from the server's loosely typed objects. */
export abstract class Voucher {
  readonly id: number
  /** May hold markup, like the two texts below. */
  readonly name: string
  readonly description: string
  readonly disclaimer: string
  /** The address of a picture. */
  readonly image: string
  /** Only tells whether staff have to enter one: the server checks what they enter. */
  readonly passcode: string
  readonly expiryDate: Date | undefined
  /** Something was done with it, and no answer came: the server may know it otherwise. */
  isInDoubt = false

  constructor(given: Given) {
    this.id = readNumber(given.id)
    this.name = readText(given.name)
    this.description = readText(given.description)
    this.disclaimer = readText(given.disclaimer)
    this.image = readText(given.image)
    this.passcode = readText(given.passcode)
    this.expiryDate = readDate(given.expiryDate)
  }
}

/** An offer that a customer can take once. */
export class CouponModel extends Voucher {
  /** Markup that names the kind of coupon: "<b>50%</b>". */
  readonly typeHtml: string
  readonly startDate: Date | undefined
  redeemed: boolean

  constructor(given: Given) {
    super(given)
    this.typeHtml = readText(given.typeHtml)
    this.startDate = readDate(given.startDate)
    this.redeemed = given.redeemed === 'true' || Number(given.redeemed) === 1
  }

  redeem(): void {
    this.redeemed = true
  }
}

/** A card that staff stamp until it is full; then it is redeemed. */
export class LoyaltyCardModel extends Voucher {
  readonly interval: number
  /** How many stamps fill it. */
  readonly stamps: number
  stampsEarned: number
  /** Offers by the number of their stamp, from 1 on. */
  readonly midpoints: Record<string, MidpointOffer | undefined>

  constructor(given: Given) {
    super(given)
    this.interval = readNumber(given.interval)
    this.stamps = readNumber(given.stamps)
    this.stampsEarned = readNumber(given.stampsEarned)
    this.midpoints = (given.midpoints || {}) as LoyaltyCardModel['midpoints']
  }

  getStampsEarnedAsArray(): ('earned' | 'not-earned')[] {
    return Array.from({ length: this.stamps }, (_, at) => (at < this.stampsEarned ? 'earned' : 'not-earned'))
  }

  stamp(): void {
    this.stampsEarned++
  }

  isReadyForRedeem(): boolean {
    return this.stamps <= this.stampsEarned
  }

  /** The offer that comes with the next stamp. */
  getMidpointOffer(): MidpointOffer | undefined {
    return own(this.midpoints, String(this.stampsEarned + 1))
  }
}

function readText(value: unknown): string {
  return value ? String(value) : ''
}

/** The whole number at the start: "1,000 stamps" is 1000. */
function readNumber(value: unknown): number {
  return value ? parseInt(readText(value).replace(/[$,%]/g, ''), 10) : 0
}

function readDate(value: unknown): Date | undefined {
  const date = value ? dates.inZone(readText(value), dates.phoneZone()) : undefined
  return date && !Number.isNaN(date.getTime()) ? date : undefined
}
