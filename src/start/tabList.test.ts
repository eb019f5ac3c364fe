import { beforeEach, expect, test } from 'vitest'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { appearance } from '../shell/appearance/values.ts'
import { tabList } from './tabList.ts'

/** A tab from a text like "tier 7 in 3". */
function tab(text: string, more: Partial<Tab> = {}): Tab {
  const [name = '', tab_id = '', , tab_parent_id = '0'] = text.split(' ')
  return { name, tab_id, tab_parent_id, label: `${name} ${tab_id}`, image: '/www/icons/a.png', ...more }
}

const pages = (count: number, first = 1) =>
  Array.from({ length: count }, (_, at) => tab(`page ${first + at}`))

/** The refined list as text: a tab's children in brackets. */
function outline(tabs: readonly Tab[] = []): string {
  return tabs
    .map(({ tab_id, name, pages: inside }) =>
      inside?.length ? `${tab_id}(${outline(inside)})` : tab_id || name,
    )
    .join(' ')
}

function refine(tabs: Tab[]): Tab[] {
  state.json_Tab_buf = { tabs }
  return tabList.arrange(state.json_Tab_buf).tabs
}

beforeEach(() => {
  localStorage.clear()
  appearance.navigation_type = 'tabbar'
  state.app.appearance = appearance
  state.json_AboutInfo = {}
  window.innerWidth = 320
})

const noPreferences = { no_preferences_btn: '1' }

test.each([
  ['seven tabs in a narrow window', pages(7), {}, '1 2 3 4 more(5 6 7)'],
  ['five fit', pages(5), {}, '1 2 3 4 5'],
  [
    'a locked tab needs room for the logout',
    [...pages(4), tab('page 5', { tab_locked: 2 })],
    {},
    '1 2 3 4 more(5)',
  ],
  ['a higher lock level does not', [...pages(4), tab('page 5', { tab_locked: 4 })], {}, '1 2 3 4 5'],
  ['the added preferences come after the count', pages(5), noPreferences, '1 2 3 4 more(5 preferences)'],
  ['an about tab does not lead to them then', [tab('about 1')], noPreferences, '1 preferences'],
  ['a preferences tab in a tier does', [tab('preferences 2 in 1'), tab('tier 1')], noPreferences, '1(2)'],
  ['a child before its parent', [tab('page 2 in 1'), tab('tier 1'), tab('page 3 in 9')], {}, '1(2)'],
  ['the empty text is top level', [tab('page 1', { tab_parent_id: '' })], {}, '1'],
  [
    'a tier in a later tier stands in both',
    [...pages(6), tab('tier 7 in 8'), tab('tier 8'), tab('page 9 in 7')],
    {},
    '1 2 3 4 more(5 6 7(9) 8(7(9)))',
  ],
  ['a tab inside itself', [tab('page 1'), tab('tier 2 in 3'), tab('tier 3 in 2')], {}, '1'],
])('%s', (_, tabs, about, expected) => {
  state.json_AboutInfo = about
  expect(outline(refine(tabs))).toBe(expected)
  expect(state.app.tabs?.hasMore).toBe(expected.includes('more'))
})

test('rows of the more list alternate only when the bar gave up its last tab', () => {
  expect(
    refine(pages(7))
      .at(-1)
      ?.pages?.map(({ cls }) => cls),
  ).toEqual([undefined, undefined, undefined])
  state.json_AboutInfo = noPreferences
  expect(
    refine(pages(5))
      .at(-1)
      ?.pages?.map(({ cls }) => cls),
  ).toEqual(['odd_row', 'even_row'])
})

test('a wide window shows seven tabs at most', () => {
  window.innerWidth = 768
  expect(refine(pages(9))).toHaveLength(7)
})

test('side navigation puts everything in one menu, and ends it with the logout of a previewed app', () => {
  appearance.navigation_type = 'side'
  local.setItem('previewApp_loginType', 'CRM')
  const bar = refine([...pages(2), tab('tier 3'), tab('page 4 in 3')])
  expect(outline(bar)).toBe('more(1 2 3(4) preferences logout)')
  expect(bar[0]?.pages?.every(({ cls }) => !cls)).toBe(true)
})

test('marks the home tab by its own record, and where each tab stands', () => {
  const tabs = [tab('tier 1'), tab('page 2 in 1'), tab('index 3'), ...pages(4, 4)]
  refine(tabs)
  expect(state.app.tabs?.homeTab?.tab_id).toBe('3')
  expect(tabs.map(({ tabpos }) => tabpos)).toEqual(
    [true, false, true, true, true, false, false].map((isOnTabbar, index) => ({
      index,
      isOnTabbar,
      isHomeTab: index === 2,
    })),
  )
  refine(pages(2))
  expect(state.app.tabs?.homeTab?.tab_id).toBe('1')
})

test('icons lose the folder of the server, whole addresses and missing ones stay', () => {
  const images = ['/www/icons/a.png', 'https://cdn.example/b.png', undefined]
  const tabs = images.map((image, at) => ({ ...tab(`page ${at}`), image }))
  refine(tabs)
  expect(tabs.map(({ image }) => image)).toEqual(['icons/a.png', 'https://cdn.example/b.png', ''])
})

test('without a favourites tab the directory offers none', () => {
  const tabs = [tab('tier 1'), tab('directoryList 2 in 1'), tab('directory 3')]
  refine(tabs)
  expect(tabs.map(({ add_fav }) => add_fav)).toEqual([undefined, 'false', 'false'])
  const more = [tab('directory 1'), tab('directoryFavourites 2')]
  refine(more)
  expect(more[0]?.add_fav).toBeUndefined()
})

test('what the more list holds of the ordering is remembered', () => {
  refine([...pages(5), tab('cart 6', { label: 'Basket' })])
  expect([state.is_cart_more, state.cart_title, state.is_menu_more]).toEqual([1, 'Basket', undefined])
})
