import { html, nothing, type TemplateResult } from 'lit-html'
import { state } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { localTime } from '../ui/localTime.ts'
import { stateButton } from '../ui/stateView.ts'
import type { CouponModel } from './models.ts'
import { openConfirmation, openStaffForm } from './staffForm.ts'
import { ownerText, shareVoucher, VoucherScreen, type VoucherScreenOptions } from './voucherScreen.ts'

const handOver = 'Please hand your device to a member of staff to redeem this offer.'

export class CouponWidget extends VoucherScreen<CouponModel> {
  override errorCodes() {
    return {
      generic: ['Error', 'Could not complete your request. Please try again later.'],
      invalid_passcode: ['Sorry', `Invalid passcode.<br><br>${handOver}`],
      invalid_qr: ['Sorry', `Invalid qr code.<br><br>${handOver}`],
    } as const
  }

  override body(): TemplateResult {
    const { description, redeemed, disclaimer } = this.record
    return html`${this.banner()} ${ownerText('voucher_text', description)}
      <div class="voucher_redeem">
        ${redeemed ? html`<b>Redeemed</b>` : stateButton('Redeem', () => this.askStaff())}
      </div>
      ${validity(this.record)} ${ownerText('voucher_small', disclaimer)}`
  }

  override share(): void {
    const { name, redeemed, image } = this.record
    const what = redeemed ? 'Coupon Redeemed' : 'Coupon'
    shareVoucher(`${name} ${what} from the ${state.json_AboutInfo?.business_name} app!`, image)
  }

  askStaff(): void {
    if (this.record.passcode) {
      openStaffForm({
        action: 'Redeem',
        focus: true,
        onCode: (code, isScanned) => void this.redeem(code, isScanned),
      })
    } else openConfirmation('Redeem', () => void this.redeem('', false))
  }

  async redeem(pass: string, isScanned: boolean): Promise<void> {
    const { record } = this
    const unreached = () => alerts.alert('Error', 'An error occured while redeeming the coupon.')
    const fields = { redeem: { id: record.id, pass } }
    const isDone = (known: CouponModel) => known.redeemed
    if (!(await this.ask('appCouponData.php', fields, { isScanned, isDone, unreached }))) return
    alerts.alert('Success', 'The coupon has been redeemed!')
    record.redeem()
    this.changed()
  }
}

export const couponScreen = {
  CouponWidget,

  /** Opens a coupon over its list. */
  open(title: string, coupon: CouponModel, options: VoucherScreenOptions<CouponModel>): Panel {
    return new couponScreen.CouponWidget(title, coupon, options).open()
  },
}

function validity({ startDate, expiryDate }: CouponModel): TemplateResult | typeof nothing {
  if (!startDate && !expiryDate) return nothing
  return html`<div class="voucher_small voucher_dates">
    ${startDate ? html`<div>Valid from ${localTime.getTimeByCountry(startDate, 'DD/MM/YYYY')}</div>` : nothing}
    ${expiryDate ? html`<div>Expires: ${localTime.getTimeByCountry(expiryDate, 'DD/MM/YY')}</div>` : nothing}
  </div>`
}
