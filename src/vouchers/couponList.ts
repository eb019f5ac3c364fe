import { html, nothing, type TemplateResult } from 'lit-html'
import { state } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'
import { Analytics } from '../services/analytics.ts'
import { dispatch } from '../shell/dispatch.ts'
import { openTabScreen } from '../shell/tabScreen.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { couponScreen } from './couponScreen.ts'
import { CouponModel } from './models.ts'
import { VoucherList, voucherRow, type VoucherKind, type VoucherListOptions } from './voucherList.ts'

const coupons: VoucherKind<CouponModel> = {
  tabType: 'coupon',
  word: 'Coupons',
  cls: 'coupons-page mast-list-page',
  service: 'appCouponData.php',
  member: 'coupons',
  emptyText: 'No Coupons Available',
  errorText: (sent) => (sent ? String(sent) : 'An error occured while loading the coupons.'),
  read: (given) => new CouponModel(given),
  row: (coupon) => voucherRow(coupon, { title: titleLine(coupon), note: coupon.redeemed && 'Redeemed!' }),
  track: ({ name, id }) => Analytics.trackLoyaltyCouponView(name, id),
  open: (title, coupon, options) => couponScreen.open(title, coupon, options),
  build: (title, coupon, options) => new couponScreen.CouponWidget(title, coupon, options),
}

class CouponsWidget extends VoucherList<CouponModel> {
  constructor(title: string, options: VoucherListOptions) {
    super(coupons, title, options)
  }
}

export const couponList = {
  CouponsWidget,

  open(title: string, options: VoucherListOptions): Panel {
    const list = new couponList.CouponsWidget(title, options)
    const panel = openTabScreen(list, { show: false, ...options })
    // Other code finds it by the id of its tab.
    dispatch.recycleWidget(list.tabId, list)
    if (!options.isMainTab) state.overlay_View = panel
    return panel
  },
}

function titleLine({ typeHtml, name }: CouponModel): TemplateResult | typeof nothing {
  if (!typeHtml && !name) return nothing
  return html`<div class="voucher_row_title">
    ${typeHtml ? html`<span class="coupon_type">${ownerHtml(typeHtml)}</span>` : nothing}
    <span class="voucher_name">${name}</span>
  </div>`
}
