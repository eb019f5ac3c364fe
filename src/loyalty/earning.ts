import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { Position, Tab } from '../core/types.ts'
import { messageBox } from '../screen/messageBox.ts'
import type { Store } from '../screen/index.ts'
import { position } from '../services/position.ts'
import { mask } from '../ui/mask.ts'
import { loyaltyStore, type LoyaltyOffer } from './loyaltyStore.ts'
import { messages } from './messages.ts'
import { scanText } from './scanButton.ts'
import type { LoyaltyScheme } from './scheme.ts'
import { askForChange, askWithRedemptions, baseQuery } from './service.ts'
import { sharing } from './sharing.ts'
import { tabUpdate } from './tabUpdate.ts'
import { wording } from './wording.ts'

/** Something that earns: a check-in with where it was made, or a scanned code. */
type Visit = { checkin: Position } | { qrdata: string }

const replayInterval = 30_000
const reloadInterval = 60_000

/** Sends what got no reply again, and keeps the tab up to date. */
export class Replays {
  /** The newest first. */
  waiting: Visit[] = []
  private readonly sendAgain: (visit: Visit) => void
  private readonly reload: () => void

  constructor(sendAgain: (visit: Visit) => void, reload: () => void) {
    this.sendAgain = sendAgain
    this.reload = reload
  }

  begin(): void {
    setInterval(() => this.send(), replayInterval)
    setInterval(() => this.reload(), reloadInterval)
  }

  send(): void {
    this.waiting.splice(0).reverse().forEach(this.sendAgain)
  }
}

/** What a loyalty tab's user does to earn. One for each tab, for the whole run of the app. */
export class Earning {
  private readonly tab: Tab
  private readonly offers: Store<LoyaltyOffer>
  private readonly isMain: boolean
  private readonly scheme: LoyaltyScheme
  /** Counts the check-ins that have asked for the position: only the last one is sent. */
  private located = 0

  readonly replays = new Replays(
    (visit) => void this.send(visit, true),
    () => void this.reload(),
  )

  constructor(tab: Tab, offers: Store<LoyaltyOffer>, isMain: boolean, scheme: LoyaltyScheme) {
    this.tab = tab
    this.offers = offers
    this.isMain = isMain
    this.scheme = scheme
    this.replays.begin()
  }

  /** Checks in where the phone is, or at the given position. */
  checkIn(place?: Position, isReplay = false): void {
    const known = place ?? (settings.DEBUG_LOYALTY_MOD && (settings.DEBUG_LOYALTY_CHECKIN_POS as Position))
    if (known) {
      void this.send({ checkin: known }, isReplay)
      return
    }
    const attempt = ++this.located
    const once = (act: () => void) => () => {
      if (attempt !== this.located) return
      this.scheme.markCheckIn(false)
      act()
    }
    this.scheme.markCheckIn(true)
    position.getLocation(
      once(() => void this.send({ checkin: heldPosition() })),
      once(() =>
        messages.tell('Error', 'Could not determine your location, please try again later [newline]'),
      ),
    )
  }

  /** Hands in a code; without one, the user scans it first. */
  scan(text?: string, isReplay = false): void {
    if (text !== undefined) {
      void this.send({ qrdata: text }, isReplay)
      return
    }
    position.getLocation()
    if (settings.DEBUG_LOYALTY_MOD) void this.send({ qrdata: String(settings.DEBUG_LOYALTY_SCAN_TEXT) })
    else scanText((scanned) => void this.send({ qrdata: scanned }))
  }

  /** A replay runs behind what the user does, and keeps its failures to itself. */
  private async send(visit: Visit, isReplay = false, redeemCode?: string): Promise<void> {
    const tell = (message: string) => {
      if (isReplay) console.warn(message)
      else messages.tell('Error', `${message} [newline]`)
    }
    if (!isReplay) mask.show({ msg: 'Updating...' })
    const query = (offlineredeem: string | undefined) => ({
      ...baseQuery(this.tab.tab_id),
      ...queryOf(visit, offlineredeem, redeemCode || undefined),
    })
    const reply = await askWithRedemptions(this.tab.tab_id, query, askForChange)
    if (!isReplay) mask.hide()
    if (reply === undefined) {
      this.replays.waiting.unshift(visit)
      tell('No data connection, your request will be delivered later')
    } else if (!isRecord(reply)) tell('Your request could not be completed, please try again later.')
    else if (reply.error === 'Redeem code is required') this.askForCode(visit)
    else if (reply.error) refuse(reply.error)
    else this.tellEarning(reply, 'checkin' in visit ? 'share_checkin' : 'share_qr')
  }

  private askForCode(visit: Visit): void {
    messageBox.prompt(
      'Staff redeem password required',
      null,
      (answer, code) => {
        // Without this way out, a customer without staff at hand could never leave.
        if (answer !== 'cancel' || code) void this.send(visit, false, code)
      },
      { input: { password: true, maxLength: 50, placeholder: 'Enter password...' } },
    )
  }

  private tellEarning(totals: Record<string, unknown>, template: 'share_checkin' | 'share_qr'): void {
    const { tab_id } = this.tab
    const message = loyaltyStore.message(tab_id, template)
    sharing.offer(
      this.tab,
      wording.earned(loyaltyStore.totals(tab_id), totals),
      wording.forShare(totals, message, tab_id),
      () => void this.countShare(),
    )
    void this.reload()
  }

  private async countShare(): Promise<void> {
    const reply = await askForChange(baseQuery(this.tab.tab_id), 'social_share')
    if (!isRecord(reply)) return
    if (reply.error) {
      refuse(reply.error)
      return
    }
    const before = loyaltyStore.totals(this.tab.tab_id)
    messages.tell('Success', wording.earned(before, reply))
    await this.reload()
  }

  private reload(): Promise<void> {
    return tabUpdate.update(this.isMain, this.tab, this.offers, this.scheme)
  }
}

/** The server knows the requests by their parameters, in this order. */
function queryOf(visit: Visit, offlineredeem?: string, redeem_code?: string): Record<string, unknown> {
  if ('checkin' in visit) {
    const { lat: latitude, lon: longitude } = visit.checkin
    return { longitude, latitude, redeem_code, offlineredeem }
  }
  const { lat: latitude, lon: longitude } = heldPosition()
  return { qrdata: visit.qrdata, offlineredeem, longitude, latitude, redeem_code }
}

/** Where the phone is or, while it is finding out, where it was last. */
function heldPosition(): Position {
  const { lat, lon } = state.currentPosForDirectory ?? {}
  if (lat !== undefined && lon !== undefined) return { lat, lon }
  return { lat: Number(local.getItem('lat')), lon: Number(local.getItem('lon')) }
}

function refuse(reason: unknown): void {
  messages.tell('Sorry', `${String(reason)} [newline]`)
}
