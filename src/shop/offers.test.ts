import { expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { Panel } from '../screen/index.ts'
import { offers } from './offers.ts'
import { ProductList } from './productList.ts'
import type { ShopProduct } from './types.ts'
import { catalogue } from './catalogue.ts'
import { productLists } from './productLists.ts'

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
})
