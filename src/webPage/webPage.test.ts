import { expect, test } from 'vitest'
import { page } from '../shell/testApp.fixture.ts'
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
