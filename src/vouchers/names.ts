import { publish } from '../core/publish.ts'
import { moveMethods } from '../core/publishedMethods.ts'
import { cardList } from './cardList.ts'
import { cardScreen, LoyaltyCardWidget } from './cardScreen.ts'
import { couponList } from './couponList.ts'
import { couponScreen, CouponWidget } from './couponScreen.ts'
import { VoucherList } from './voucherList.ts'
import { VoucherScreen } from './voucherScreen.ts'

/** What patches find of coupons and stamp cards on the page. */
export function publishNames(): void {
  publish(couponList, [], { createCouponsWidget: 'open' })
  publish(couponScreen, [], { createCouponWidget: 'open' })
  publish(cardList, [], { createLoyaltyCardsWidget: 'open' })
  publish(cardScreen, [], { createLoyaltyCardWidget: 'open' })
  moveMethods(VoucherList, { _showSingleItem: 'showSingle' })
  moveMethods(VoucherScreen, { _reloadPanel: 'draw', _showError: 'showError', _event_hide: 'goBack' })
  moveMethods(CouponWidget, {
    _mainPanel: 'body',
    _share: 'share',
    _couponRedeemForm: 'askStaff',
    _redeemCoupon: 'redeem',
  })
  moveMethods(LoyaltyCardWidget, {
    _mainPanel: 'body',
    _share: 'share',
    _loyaltyCardStampForm: 'askForStamp',
    _loyaltyCardRedeemForm: 'askToRedeem',
    _stampLoyaltyCard: 'stamp',
    _redeemLoyaltyCard: 'redeem',
  })
}
