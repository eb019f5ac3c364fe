import { beforeEach, expect, test, vi } from 'vitest'
import { startDevice } from '../core/device.ts'
import { deviceStore } from '../core/deviceStore.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { List, Store } from '../screen/index.ts'
import { contentHooks } from '../shell/contentActions.ts'
import { catalogue } from './catalogue.ts'
import { departments } from './departments.ts'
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
