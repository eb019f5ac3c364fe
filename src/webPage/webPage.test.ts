import { expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { browser } from '../services/browser.ts'
import { openTestApp, page } from '../shell/testApp.fixture.ts'
import { webPage } from './webPage.ts'

test.each([
  ['www.tides.test/today', 'http://www.tides.test/today'],
  ['https://tides.test/', 'https://tides.test/'],
  [' https://tides.test/ ', 'https://tides.test/'],
  ['/tides.html', '/tides.html'],
  ['', ''],
])('the page of "%s" is "%s"', (url, expected) => {
  expect(new webPage.WebviewWidget('Tides', { tab: page('1', { url }) }).getUrl()).toBe(expected)
})

test('a page outside the app that has waited for the login leaves the side menu to go on from', async () => {
  const open = vi.spyOn(browser, 'open').mockReturnValue(undefined)
  await openTestApp([page('more', { name: 'more' })], { navigation: 'side' })
  const tab = page('1', { name: 'webview', url: 'https://tides.test/', tab_locked: '1' })
  const waiting = webPage.createWebviewWidget('Tides', { tab })
  if (waiting) waiting.fire('unlock', waiting)
  expect(open).toHaveBeenCalledOnce()
  expect(state.sideMenu?.isVisible()).toBe(true)
})
