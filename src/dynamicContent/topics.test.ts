import { beforeEach, expect, test, vi } from 'vitest'
import { deviceStore } from '../core/deviceStore.ts'
import type { Tab } from '../core/types.ts'
import { resultPages } from './results.ts'
import { keyOf, payloadOf, repository } from './topics.ts'
import { iconPath, topicsTab } from './topicsTab.ts'

const tab = (more: Partial<Tab> = {}): Tab => ({
  tab_id: '12',
  tab_parent_id: '0',
  name: 'dynamicContent',
  label: 'Daily Tips',
  tab_blob: [
    { id: 65, label: 'Tea', icon: '/icons/a.png' },
    { type: 'favourites_header', header_blob: 'Hello' },
  ],
  ...more,
})

beforeEach(() => localStorage.clear())

test('fixed topics come anew from the payload, and those of other tabs stay', () => {
  const tea = { item_id: '65', item_label: 'Tea', item_icon: '/icons/a.png' }
  const other = { item_id: '1', item_label: 'Bread' }
  repository.saveFavouritesItem('Other_1', [other])
  repository.saveFavouritesItem('Tips_12', [other])
  repository.saveFavouritesItem('DailyTips_12', [tea])
  expect(keyOf(tab({ label: 'The owner has renamed it' }))).toBe('DailyTips_12')
  expect(keyOf(tab({ label: 'Tips' }))).toBe('Tips_12')
  repository.saveDynamicContent('DailyTips_12', '65', [{ content_blob: 'Old' }])
  expect(repository.getAllDynamicResults('DailyTips_12', '65')).toEqual([{ content_blob: 'Old' }])
  expect(repository.getAllfavouritesItems('DailyTips_12', tab({ no_prefs: 'true' }))).toEqual([tea])
  expect(repository.getAllfavouritesItems('Other_1')).toEqual([other])
})

test('chosen topics outlive a renaming of their tab, and have the names that the owner gives them now', () => {
  repository.saveFavouritesItem('DailyTips_12', [{ item_id: '65', item_label: 'Coffee' }])
  const panel = topicsTab.showDynamicContentPanel('Tips', true, tab({ label: 'Tips' }))
  panel?.show()
  expect(panel?.el.querySelector('.x-list')?.textContent.trim()).toBe('Tea')
})

test('topics are kept for the run when the store is full, and a damaged store counts as empty', () => {
  localStorage.setItem(`app_trelvosk_dynamiccontent`, '[{')
  expect(repository.getAllGlobalDynamic()).toEqual([])
  vi.spyOn(deviceStore, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  repository.saveFavouritesItem('Tips_1', [{ item_id: '1', item_label: 'Bread' }])
  expect(repository.getAllfavouritesItems('Tips_1')).toHaveLength(1)
})

test.each([
  ['/icons/a.png', './icons/a.png'],
  ['https://host/a.png', 'https://host/a.png'],
  ['', null],
  [undefined, null],
])('the icon "%s" lies at %s', (icon, path) => {
  expect(iconPath(icon)).toBe(path)
})

test('a payload may be a list, a record or its text', () => {
  const item = { id: '1' }
  for (const tab_blob of [[item], { 1: item }, '[{"id":"1"}]']) {
    expect(payloadOf(tab({ tab_blob }))).toEqual([item])
  }
  expect(payloadOf(tab({ tab_blob: '[{' }))).toEqual([])
})

test('a piece of content without its text or picture leaves the others in their places', () => {
  const blocks = [{ content_blob: null }, { type: 'youtube', youtube_thumb: null }, { content_blob: 'Tea' }]
  expect(resultPages.generateHtmlLines(blocks)).toContain('Tea')
})
