import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Panel } from '../screen/index.ts'
import { helpers } from './helpers.ts'
import { state } from '../core/state.ts'

beforeEach(() => document.body.replaceChildren())
afterEach(() => {
  state.overlay_View = undefined
})

test('dates change their order', () => {
  expect(['2013-12-25', '2013-1-5', '', undefined].map((date) => helpers.dayFirst(date))).toEqual([
    '25/12/2013',
    '05/01/2013',
    '',
    '',
  ])
  expect(helpers.yearFirst('25/12/2013')).toBe('2013-12-25')
  expect(helpers.yearFirst('25/12/2013', '/')).toBe('2013/12/25')
})

test.each<[string, Date, Date | 0]>([
  ['+1 day', new Date(2024, 1, 29), new Date(2024, 2, 1)],
  ['due +1 month', new Date(2026, 0, 31, 9), new Date(2026, 2, 3, 9)],
  ['-1 year', new Date(2024, 1, 29), new Date(2023, 2, 1)],
  ['-2 hour', new Date(2024, 0, 1, 1), new Date(2023, 11, 31, 23)],
  ['+1 days', new Date(2024, 0, 1), new Date(2024, 0, 1)],
  ['+1 constructor', new Date(2024, 0, 31), new Date(2024, 0, 31)],
  ['tomorrow', new Date(2024, 0, 1), 0],
])('%s from %s', (shift, start, end) => {
  expect(new Date(helpers.modifyTime(shift, start.getTime()))).toEqual(new Date(end))
})

test('names made from titles and paths', () => {
  expect(helpers.titleAsId("Bar & Grill's Menu / Drinks. 2")).toBe('BarGrillsMenuDrinks2')
  expect(helpers.titleAsId('a{}b{{}}c{d}')).toBe('abc{d}')
  expect(helpers.lettersAndDigits('Café & Bar 2')).toBe('CafBar2')
  expect(helpers.lettersAndDigits(null)).toBeNull()
  expect(helpers.getIconClsByPath({ type: 'forMessageBox', path: 'icons/error.png' })).toBe('errorIco')
  expect(helpers.getIconClsByPath({ type: 'other', path: 'icons/error.png' })).toBe('')
  expect(helpers.getIconClsByPath()).toBe('')
})

/** What the rewritten links of a text open. */
function opened(html: string): unknown[] {
  const page = new DOMParser().parseFromString(helpers.linkConvert(html), 'text/html')
  return Array.from(page.querySelectorAll('a'), (link) => {
    const script = /^javascript:void\((.*)\)$/s.exec(link.getAttribute('href') ?? '')?.[1]
    if (!script) return link.getAttribute('href')
    expect(link.getAttribute('onclick')).toBe('location=this.href;return false')
    const open = vi.fn()
    // As a browser runs it: decoded, then as code.
    new Function('openChildBrowser', decodeURIComponent(script))(open)
    return open.mock.calls
  })
}

test('links to web pages open in the in-app browser, with their address as data', () => {
  expect(opened('<a class="x" HREF="http://a.test/?a=1&amp;b=%27">A</a>')).toEqual([
    [['http://a.test/?a=1&b=%27']],
  ])
  expect(opened(`<a href='https://a.test/"x"'>A</a><a href="https://a.test/o'x">B</a>`)).toEqual([
    [['https://a.test/"x"']],
    [["https://a.test/o'x"]],
  ])
  const attack = 'http://a.test/&quot;);alert(1);(&quot;\\'
  expect(opened(`<a href="${attack}">A</a>`)).toEqual([[['http://a.test/");alert(1);("\\']]])
})

test('links to other hosts are found however they are written', () => {
  const html = `<a title="1 > 0" href = "http://a.test/1">A</a><a data-href="page" href=http://a.test/2>B</a>
    <a href='
      //a.test/3?b=&amp;copy=1'>C</a>`
  expect(opened(html)).toEqual([
    [['http://a.test/1']],
    [['http://a.test/2']],
    [['https://a.test/3?b=&copy=1']],
  ])
})

test('other links and texts stay', () => {
  const html =
    '<link href="http://a.test/s.css"><p>href="http://a.test"</p><a href="mailto:a@b.test">A</a><a href="page">B</a>'
  expect(helpers.linkConvert(html)).toBe(html)
  const once = helpers.linkConvert('<a target="_blank" href="http://a.test" title="T">A</a>')
  expect(once).toMatch(/^<a target="_blank" href="javascript:.*" title="T">A<\/a>$/)
  expect(helpers.linkConvert(once)).toBe(once)
})

test('a form as a record', () => {
  document.body.innerHTML = `<form>
    <input name="a" value="1"><input name="a" value=""><input name="a" value="3">
    <input name="empty"><input value="no name"><input name="off" value="1" disabled>
    <input type="checkbox" name="no" value="1"><input type="checkbox" name="yes" value="1" checked></form>`
  const form = document.querySelector('form')!
  expect(helpers.serializeObject(form)).toEqual({ a: ['1', '', '3'], empty: '', yes: '1' })
})

test('the open overlay closes and galleries show again', () => {
  helpers.hideOverlay()
  document.body.innerHTML = '<div class="Gallery" style="display: none"></div>'
  const overlay = new Panel({ fullscreen: true }).show()
  state.overlay_View = overlay
  helpers.hideOverlay()
  expect(overlay.isVisible()).toBe(false)
  expect(document.querySelector<HTMLElement>('.Gallery')?.style.display).toBe('')
})
