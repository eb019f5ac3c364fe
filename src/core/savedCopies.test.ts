import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { json } from './json.ts'
import { local } from './local.ts'
import { savedCopies } from './savedCopies.ts'
import { settings } from './settings.ts'
import { state } from './state.ts'

beforeEach(() => localStorage.clear())
afterEach(() => {
  settings.appcode = 'trelvosk'
  state.is_running_in_offline = false
})

test('each app has its own texts, and older ones without a namespace still show', () => {
  localStorage.setItem('lat', 'old')
  expect(local.getItem('lat')).toBe('old')
  local.setItem('lat', 53.085)
  expect(localStorage.getItem('app_trelvosk_lat')).toBe('53.085')
  expect(local.getItem('lat')).toBe('53.085')
  settings.appcode = 'kind::other'
  expect(local.getItem('lat')).toBe('old')
  settings.appcode = 'trelvosk'
  local.removeItem('lat')
  expect(local.getItem('lat')).toBe('old')
  expect(local.getItem('never')).toBeNull()
})

test('storing the value that stands for nothing removes the key', () => {
  local.setItem('list', '[1]')
  local.setItem('list', '[]', { removeValue: '[]' })
  expect(local.getItem('list')).toBeNull()
  local.setItem('list', '[1]')
  local.setItem('list')
  expect(local.getItem('list')).toBeNull()
  local.setItem('list', null)
  expect(local.getItem('list')).toBe('null')
})

test('clearing takes all of this app and every chosen preview app', () => {
  const kept = ['app_other_a', 'dataStore_x', 'bare']
  for (const key of ['app_trelvosk_a', 'app_trelvosk_b', 'app_trelvosk_c', 'app_other_appnew', ...kept]) {
    localStorage.setItem(key, '1')
  }
  local.clear()
  expect(Object.keys(localStorage).sort()).toEqual(kept.sort())
})

test('only malformed JSON fails', () => {
  expect([null, 7, '', 'null'].map((text) => json.parseJsonOrNull(text))).toEqual([null, null, null, null])
  expect(json.parseJsonOrNull('{"a":1}')).toEqual({ a: 1 })
  expect(() => json.parseJsonOrNull('{')).toThrow()
})

test('saved copies know a fixed set of documents', () => {
  savedCopies.saveAppConfInfo('event', 'text')
  expect(local.getItem('events')).toBe('text')
  expect(savedCopies.getAppConfInfoSaved('event')).toBe('text')
  savedCopies.saveAppConfInfo('other' as 'menu', 'text')
  expect(localStorage).toHaveLength(1)
  expect(savedCopies.getAppConfInfoSaved('other' as 'menu')).toBe('')
  expect(state.is_running_in_offline).toBe(false)
  expect(savedCopies.getAppConfInfoSaved('tabs')).toBeNull()
  expect(state.is_running_in_offline).toBe(true)
})

const tabList = (pages: number, each: number, letter = 'x') =>
  JSON.stringify({
    tabs: [
      { name: 'form', tab_blob: 'form' },
      ...Array.from({ length: pages }, () => ({ name: 'blobview', tab_blob: letter.repeat(each) })),
    ],
  })
const blobSizes = (text: string) =>
  (JSON.parse(text) as { tabs: { tab_blob: string }[] }).tabs.map((tab) => tab.tab_blob.length)

test('a large tab list is stored without the content of later pages, then of all', () => {
  const small = tabList(9, 100_000)
  expect(savedCopies.truncateTabData(small)).toBe(small)
  // Characters beyond Latin-1 take two units.
  const wide = tabList(9, 60_000, 'ж')
  expect(blobSizes(savedCopies.truncateTabData(wide))).toEqual([4, ...Array(7).fill(60_000), 0, 0])
  expect(blobSizes(savedCopies.truncateTabData(tabList(9, 200_000)))).toEqual([4, ...Array(9).fill(0)])
})

test('a tab list that cannot be reduced leaves the copy from before', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  savedCopies.saveAppConfInfo('tabs', '{"tabs":[]}')
  savedCopies.saveAppConfInfo('tabs', 'x'.repeat(1_000_000))
  expect(savedCopies.getAppConfInfoSaved('tabs')).toBe('{"tabs":[]}')
  expect(log).toHaveBeenCalledWith('error-------->', expect.any(SyntaxError))
})
