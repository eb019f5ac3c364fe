import { prices } from '../core/prices.ts'
import { publish, publishModule } from '../core/publish.ts'
import { moveMethods } from '../core/publishedMethods.ts'
import { cart } from './cart/cart.ts'
import { formatTip } from './cart/cartFooter.ts'
import { cartLines } from './cart/cartLines.ts'
import { cartScreen } from './cart/cartScreen.ts'
import { fulfilment } from './cart/fulfilment.ts'
import { lineIdentity } from './cart/lineIdentity.ts'
import { lineNote } from './cart/lineNote.ts'
import { pricing } from './cart/pricing.ts'
import { shipping } from './cart/shipping.ts'
import { checkout } from './checkout/checkout.ts'
import { customer } from './checkout/customer.ts'
import { deliveryArea } from './checkout/deliveryArea.ts'
import { orderDocument } from './checkout/orderDocument.ts'
import { paymentMethods } from './checkout/paymentMethods.ts'
import { paymentRoutes } from './checkout/paymentRoutes.ts'
import { sending } from './checkout/sending.ts'
import { thankYou } from './checkout/thankYou.ts'
import { defaultLocation } from './defaultLocation.ts'
import { publishMenuNames } from './menu/names.ts'
import { menuData } from './menuData.ts'
import { OpeningTimes, openingTimes } from './times/openingTimes.ts'
import { OrderingTimes, orderingTimes } from './times/orderingTimes.ts'
import { orderTime } from './times/orderTime.ts'

/** The cart's variables as patches know them. */
const variables = {
  json_AddedItem: 'lines',
  item_json_viewed: 'viewedItem',
  delivery_time: 'deliveryTime',
  __cart_selectedFulfilmentType: 'fulfilment',
  __cart_orderFulfilmentNote: 'tableNumber',
  __cart_isOderingForTableService: 'isForTable',
  __cart_selectedTimeslot: 'timeslot',
  __cart_note: 'note',
  __cart_tips: 'tip',
  __cart_offer: 'specialOffer',
  __cart_delivery_area: 'deliveryArea',
  __cart_payment_type: 'paymentType',
} as const

const redrawCart = () => cart.changed()
const pad = (number: number) => prices.zeroPadding(number)

/** What patches find of menu, cart, order times and checkout on the page. */
export function publishNames(): void {
  for (const record of [defaultLocation, lineIdentity, shipping, cartScreen]) publish(record)
  for (const record of [orderTime, orderDocument, paymentMethods, paymentRoutes]) publish(record)
  publish(menuData, [], { GetCategoryInfo: 'categoriesOf' })
  publish(checkout, [], { _cart_showDateTimePickerForm_callback: 'timeChosen' })
  publish(
    cartLines,
    ['replaceLines', 'isOrderBegun', 'restoreCart', 'followOtherWindows', 'linesWithout', 'catchUp'],
    {
      _cart_getNoStockItems: 'soldOut',
      _cart_getItemsTitles: 'titlesOf',
    },
  )
  publish(lineNote, ['optionsPart', 'ownWords', 'join', 'tidy'])
  publish(
    pricing,
    [
      'itemsValue',
      'appliedOffer',
      'offerAmount',
      'collectionDiscount',
      'charges',
      'serviceCharge',
      'tip',
      'usedLoyalty',
    ],
    { _cart_canRedeemFirstOrderOffer: 'canUseFirstOffer', __cart_getAllowTips: 'takesTips' },
  )
  publish(fulfilment, ['selected', 'nameOf', 'applyToOrder', 'table', 'requireTableNumber'], {
    __cart_getAllFulfilmentTypes: 'types',
    __cart_getFulfilmentTypesEnabled: 'enabledTypes',
    __cart_getFulfilmentTypesEnabled_legacy: 'enabledByTabs',
    __cart_isTableServiceEnabled: 'hasTableService',
    __cart_getFulfilmentOptions: 'options',
    __cart_isTableServiceAsapOnly: 'isTableServiceAtOnce',
    __cart_isTableServiceNumberAlphanumeric: 'hasLettersInTableNumber',
    __cart_setFulfilmentType: 'select',
    __cart_checkout_selectTableNumber: 'askForTableNumber',
  })
  publish(customer, ['contact', 'isComplete', 'paysWithoutAddress'])
  publish(deliveryArea, ['askForAddress'], { __cart_validateUserDeliveryArea: 'check' })
  publish(sending, ['finishOrder'])
  publish(thankYou)
  publish({
    pad,
    __cart_formatTipsValue: formatTip,
    redrawCart,
    // The marks in the menu and the note of the empty cart follow the lines.
    markAddedItem: redrawCart,
    cartSetEmpty: redrawCart,
    setCart_payment_type: (ref: string) => void (cart.paymentType = ref),
    __cart_FULFILMENT_TYPE_DELIVERY: 'delivery',
    __cart_FULFILMENT_TYPE_COLLECTION: 'collection',
    __cart_FULFILMENT_TYPE_TABLE_SERVICE: 'tableservice',
    redrawCartFulfilment: redrawCart,
    updateShippingCost: redrawCart,
  })
  publishModule('', { OpeningTimes, openingTimes })
  publishModule('ajax', { OrderingTimes, orderingTimes })
  moveMethods(OrderingTimes, { _fetchOrderingTimesData: 'fetchTimes' })
  publishMenuNames()
  for (const [older, name] of Object.entries(variables)) {
    Object.defineProperty(globalThis, older, {
      configurable: true,
      get: () => cart[name],
      set: (value: unknown) => void Object.assign(cart, { [name]: value }),
    })
  }
}
