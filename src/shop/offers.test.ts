import { expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { Panel } from '../screen/index.ts'
import { offers } from './offers.ts'
import { productDetails } from './productDetails.ts'
import { ProductList } from './productList.ts'
import type { ShopProduct, ShopProductVariant } from './types.ts'
import { catalogue } from './catalogue.ts'
import { productLists } from './productLists.ts'
import { productRow } from './productRows.ts'

const products = (...names: string[]): ShopProduct[] =>
  names.map((Title) => ({ Title, Multi: [{ SKU: Title, Price: 1 }] }))

test('a refresh that ends after another list was opened leaves the products of that list alone', async () => {
  let answer = (_: Response) => {}
  vi.stubGlobal('fetch', () => new Promise<Response>((resolve) => (answer = resolve)))
  catalogue.json_OffersData = { Record: [{ Name: 'Deals', OfferItems: products('old') }] }
  offers.showProductListOffer(0)
  const list = (state.active_panel_Shopping as Panel).items[0] as ProductList
  const titles = () => list.store.all().map(({ Title }) => Title)
  await vi.waitFor(() => expect(titles()).toEqual(['old']))
  const ofOffer = productLists.json_ProductsData

  const refresh = list.load()
  const ofOther = { Products: products('other') }
  productLists.json_ProductsData = ofOther
  answer(Response.json({ Record: [{ Name: 'Deals', OfferItems: products('new') }] }))
  await refresh
  expect(titles()).toEqual(['new'])
  expect(ofOffer?.Products[0]?.Title).toBe('new')
  expect(productLists.json_ProductsData).toBe(ofOther)

  // Back from the other list, which was for members.
  productLists.tabData = { tab_id: '9', tab_parent_id: 0, name: 'shopDepts', label: 'Trade', tab_locked: '1' }
  list.getRow(0)?.click()
  const page = state.group_panel_Shopping as Panel
  expect([page.el.querySelector('.x-toolbar-title')?.textContent, page.isVisible()]).toEqual(['new', true])
})

test('a group without any product can be opened', async () => {
  catalogue.json_OffersData = { Record: [{ Name: 'Soon', OfferItems: '' as never }] }
  offers.showProductListOffer(0)
  const page = state.active_panel_Shopping as Panel
  await vi.waitFor(() => expect(page.el.querySelector('.state-empty')).toBeTruthy())
})

test.each([
  ['POA', '', false],
  [null, '', false],
  [0, 'Price: 0.00', true],
  ['1,250.5', 'Price: 1250.50', true],
])('a product with the price %j shows "%s"; what has none is not sold', async (Price, text, isSold) => {
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ Record: { Title: 'Vase' } })))
  state.currency = { decimal_places: '2' }
  state.shopping_basket_is_in_app = true
  const row = productRow({ Title: 'Vase', Single: { SKU: 'V', Price } as ShopProductVariant }, 0, '')
  const list = { store: { getAt: () => row } } as unknown as ProductList
  productDetails.showProductDetails(list, 0)
  const page = state.Panel_ProductDetails as Panel
  await vi.waitFor(() => expect(page.el.querySelector('h2')?.textContent).toBe('Vase'))
  expect(page.el.querySelector('.shop_product_prices')?.textContent.trim()).toBe(text)
  expect(page.el.textContent.includes('ADD TO BASKET')).toBe(isSold)
})
