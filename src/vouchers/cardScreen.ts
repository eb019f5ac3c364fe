import { html, nothing, type TemplateResult } from 'lit-html'
import { state } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { localTime } from '../ui/localTime.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import type { LoyaltyCardModel } from './models.ts'
import { openStaffForm } from './staffForm.ts'
import { stampGrid } from './stampGrid.ts'
import { ownerText, shareVoucher, VoucherScreen, type VoucherScreenOptions } from './voucherScreen.ts'

const passcodeRequired = 'Passcode required.<br><br>Please hand your device to a member of staff to'

export class LoyaltyCardWidget extends VoucherScreen<LoyaltyCardModel> {
  override errorCodes() {
    return {
      generic: ['Error', 'Could not complete your request. Please try again later.'],
      invalid_passcode: ['Sorry', 'Invalid passcode. Please try again.'],
      invalid_qr: ['Sorry', 'Invalid qr code. Please try again.'],
      stamps_daily_limit_reached: ['Sorry', 'Maximum number of stamps have been earned today.'],
      stamps_required: ['Error', 'Could not complete your request. Please try again later'],
    } as const
  }

  override body(): TemplateResult {
    const { description, disclaimer, expiryDate } = this.record
    const askStaff = () => (this.record.isReadyForRedeem() ? this.askToRedeem() : this.askForStamp())
    return html`${this.banner()} ${stampGrid(this.record, askStaff)} ${ownerText('voucher_text', description)}
    ${ownerText('voucher_small', disclaimer)}
    ${expiryDate ? html`<div class="voucher_small">Expires ${localTime.getTimeByCountry(expiryDate, 'DD/MM/YY')}</div>` : nothing}`
  }

  override share(): void {
    const { name, stamps, stampsEarned } = this.record
    const business = state.json_AboutInfo?.business_name
    shareVoucher(
      stampsEarned === 0
        ? `${name} Loyalty Card from the ${business} app!`
        : `${stampsEarned} of ${stamps} Stamps earned towards ${name} using the ${business} app!`,
    )
  }

  askForStamp(): void {
    const offer = this.record.getMidpointOffer()
    openStaffForm({
      action: offer ? 'Redeem' : 'Stamp',
      offer: offer && ownerHtml(offer.title),
      emptyMessage: `${passcodeRequired} stamp this card.`,
      focus: true,
      staysForScan: true,
      onCode: (code, isScanned) => void this.stamp(code, isScanned),
    })
  }

  askToRedeem(): void {
    openStaffForm({
      action: 'Redeem',
      emptyMessage: `${passcodeRequired} redeem this offer.`,
      staysForScan: true,
      onCode: (code, isScanned) => void this.redeem(code, isScanned),
    })
  }

  async stamp(pass: string, isScanned: boolean): Promise<void> {
    const { record } = this
    const unreached = () => alerts.alertConnectionError(252)
    const isDone = (known: LoyaltyCardModel) => known.stampsEarned > record.stampsEarned
    const fields = { stamp: { cardId: record.id, pass } }
    if (!(await this.ask('loyaltycardData.php', fields, { isScanned, isDone, unreached }))) return
    alerts.alert('Success', 'The loyalty card has been stamped!')
    record.stamp()
    this.changed()
  }

  async redeem(pass: string, isScanned: boolean): Promise<void> {
    const unreached = () => alerts.alertConnectionError(256)
    const isDone = (known: LoyaltyCardModel) => known.stampsEarned < this.record.stampsEarned
    const fields = { redeem: { cardId: this.record.id, pass } }
    if (!(await this.ask('loyaltycardData.php', fields, { isScanned, isDone, unreached }))) return
    // The server says what the card holds from now on.
    alerts.alert('Success', 'The loyalty card has been redeemed!', () => {
      this.markChanged()
      this.goBack()
    })
  }
}

export const cardScreen = {
  LoyaltyCardWidget,

  /** Opens a stamp card over its list. */
  open(title: string, card: LoyaltyCardModel, options: VoucherScreenOptions<LoyaltyCardModel>): Panel {
    return new cardScreen.LoyaltyCardWidget(title, card, options).open()
  },
}
