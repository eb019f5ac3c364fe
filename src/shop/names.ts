import { publish } from '../core/publish.ts'
import { state } from '../core/state.ts'
import { basket } from './basket.ts'
import { basketPrices } from './basketPrices.ts'
import { basketScreen } from './basketScreen.ts'
import { brands } from './brands.ts'
import { catalogue } from './catalogue.ts'
import { checkout } from './checkout.ts'
import { departments } from './departments.ts'
import { offers } from './offers.ts'
import { paymentMethods } from './paymentMethods.ts'
import { productDetails } from './productDetails.ts'
import { productSorting } from './productList.ts'
import { productLists } from './productLists.ts'
import { search } from './search.ts'
import { singlePages } from './singlePages.ts'
import { variants } from './variants.ts'

/** What patches find of the shop on the page. */
export function publishNames(): void {
  for (const record of [departments, brands, offers, search, checkout, singlePages]) publish(record)
  for (const record of [productSorting, productDetails, variants]) publish(record)
  publish(productLists, ['tabOfProduct'])
  publish(catalogue, ['siteAddress'])
  publish(basket, ['isEditing', 'takeOut'])
  publish(basketPrices, ['itemsValue', 'shippingCost', 'shippingFee'])
  publish(basketScreen, ['titleButtons'])
  publish(paymentMethods, ['useGatewayOf'])
  Object.defineProperty(globalThis, 'number_AddedItems_Shopping', {
    configurable: true,
    get: () => state.json_ProductAdded_forShopping.length,
  })
}
