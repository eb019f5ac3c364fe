import { beforeEach, expect, test, vi } from 'vitest'
import { startDevice } from '../core/device.ts'
import { deviceStore } from '../core/deviceStore.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { List, Store, type Panel } from '../screen/index.ts'
import { contentHooks } from '../shell/contentActions.ts'
import type { LoadedList } from '../ui/loadedList.ts'
import { catalogue } from './catalogue.ts'
import { departments } from './departments.ts'
import { offers } from './offers.ts'
import type { ProductList } from './productList.ts'
import { feature } from './startData.ts'

const tree = [{ Name: 'Garden', ChildCats: [{ Name: 'Tools', ChildCats: [] }] }, { Name: 'Help' }]

const answerWith = (answer: unknown) =>
  vi.stubGlobal('fetch', () =>
    answer instanceof Error
      ? Promise.reject(answer)
      : Promise.resolve(new Response(typeof answer === 'string' ? answer : JSON.stringify(answer))),
  )

beforeEach(() => {
  localStorage.clear()
  Object.assign(catalogue, { json_DepartmentsData: undefined, json_OffersData: undefined })
})

test.each([
  ['no connection', new Error('offline'), null],
  ['no JSON', '<html>', null],
  ['an error', { error: 'x' }, []],
  ['nothing', null, []],
])('%s takes nothing away that was there, and stops only a start without a copy', async (_, answer, none) => {
  answerWith(answer)
  await catalogue.getDepartmentsData()
  expect(catalogue.json_DepartmentsData).toEqual(none)
  state.shopping_Departments_is_in_app = 1
  expect(feature.missing?.()).toBe(none ? undefined : 'loading shop depts')

  answerWith({ Record: tree, Header: { RootURL: 'https://shop.test/' } })
  await catalogue.getDepartmentsData()
  answerWith(answer)
  await catalogue.getDepartmentsData()
  expect(catalogue.json_DepartmentsData).toEqual(tree)
  expect(catalogue.siteAddress()).toBe('https://shop.test/')
})

test('offers that come too late for the start take the place of those that are on show', async () => {
  const tea = (Price: number) => [{ Title: 'Tea', Single: { SKU: 'T', Price } }]
  answerWith({ Record: [{ Name: 'Spring', OfferItems: tea(2) }] })
  await catalogue.getOffersData()
  vi.useFakeTimers()
  const late = new Promise((resolve) => setTimeout(resolve, 9000))
  vi.stubGlobal('fetch', () =>
    late.then(() => Response.json({ Record: [{ Name: 'Summer', OfferItems: tea(3) }] })),
  )
  const start = catalogue.getOffersData()
  await vi.advanceTimersByTimeAsync(8500)
  await start
  const tab = { tab_id: '1', tab_parent_id: 0, name: 'shopOffers', label: 'Offers' }
  const [list] = offers.createOfferPanel('', '', 0, tab).items as [LoadedList<{ category: string }>]
  await list.load()
  const names = () => list.store.all().map(({ category }) => category)
  expect(names()).toEqual(['Spring'])
  offers.showProductListOffer(0)
  const [products] = (state.active_panel_Shopping as Panel).items as [ProductList]
  const prices = () => products.store.all().map(({ Price }) => Number(Price))
  await vi.waitFor(() => expect(prices()).toEqual([2]))
  await vi.advanceTimersByTimeAsync(1000)
  expect([names(), prices()]).toEqual([['Summer'], [3]])
  vi.useRealTimers()
})

test('a full store costs no catalogue; offers without a header can be shown', async () => {
  vi.spyOn(deviceStore, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  answerWith({ Record: [null, { Name: 'Spring' }] })
  await catalogue.getOffersData()
  expect(catalogue.json_OffersData?.Record).toHaveLength(1)
  vi.restoreAllMocks()
  expect(local.getItem('velm_ShoppingDepartments')).toBeNull()
})

test('departments without others below lead to products', () => {
  expect(catalogue.createMainMenuJSON_for_Departments(tree)).toMatchObject([
    {
      category: 'Garden',
      cls: 'odd_row',
      children: [{ category: 'Tools', cls: 'odd_row', children: false }],
    },
    { category: 'Help', cls: 'even_row', children: false },
  ])
})

test('the web page of a department hears whose phone asks, however late that tells', () => {
  const opened = vi.spyOn(contentHooks, 'openChildBrowser').mockReturnValue()
  local.setItem('velm_ShoppingRoorURL', 'https://shop.test/')
  const store = new Store(
    catalogue.createMainMenuJSON_for_Departments([{ Name: 'Help', Description: 'LINK42', Furl: 'page.php' }]),
  )
  vi.stubGlobal('plugins', {})
  startDevice()
  departments.showSubMenu_for_Departments(new List({ store, row: () => '' }), 0, undefined)
  vi.stubGlobal('device', { uuid: 'phone-1' })
  document.dispatchEvent(new Event('deviceready'))
  expect(opened.mock.calls).toEqual([['https://shop.test/page.php?id=42&pid=phone-1']])
})
