import { beforeEach, expect, test, vi } from 'vitest'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { contentHtml } from './contentHtml.ts'

test.each([
  ['a plain address', '<a class="x" href="mailto:a@b.test">', 'a@b.test'],
  [
    'a subject that is encoded',
    "<a href='MAILTO:a@b.test?subject=It%27s%20me' target=_blank>",
    'a@b.test?subject=It%27s%20me',
  ],
  ['an address without quotes', '<a href = mailto:a@b.test>', 'a@b.test'],
  ['an apostrophe', '<a href="mailto:o&#39;neil@b.test">', "o'neil@b.test"],
])('a mail link hands on %s', (_, link, expected) => {
  const page = document.createElement('div')
  page.innerHTML = contentHtml.prepare(`${link}Write</a>`)
  const anchor = page.querySelector('a')
  expect(anchor?.getAttribute('onclick')).toBe('location=this.href;return false')
  // As the browser runs such a link.
  const script = decodeURIComponent(anchor?.getAttribute('href')?.replace('javascript:', '') ?? '')
  const mailto = vi.fn()
  new Function('vl', script)({ link: { mailto } })
  expect(mailto).toHaveBeenCalledWith({ email: expected })
})

test.each([
  ["javascript:playAudioByURL('a.mp3')", "javascript:playAudioByURL('a.mp3',this)"],
  ["javascript:playAudioByURL('a (1).mp3')", "javascript:playAudioByURL('a (1).mp3',this)"],
  ["javascript:changetotab('4')", "javascript:changetotab('4')"],
])('%s knows its button', (before, after) => {
  expect(contentHtml.prepare(`<a onclick="${before}">`)).toBe(`<a onclick="${after}">`)
})

const page = '[New] <a href="https://x.test/">x</a>'
const form = JSON.stringify({ 1: { type: 'html', title: page } })

beforeEach(() => {
  const tabs = [page, form, [page]].map((tab_blob) => ({ tab_blob }) as unknown as Tab)
  state.json_Tab_buf = { tabs }
})

test('web links of pages open in the app, once; data stays as it is', () => {
  contentHtml.convertWebLinks()
  const [first, ...others] = state.json_Tab_buf?.tabs.map((tab) => tab.tab_blob) ?? []
  expect(first).toContain('openChildBrowser')
  expect(others).toEqual([form, [page]])
  contentHtml.convertWebLinks()
  expect(state.json_Tab_buf?.tabs[0]?.tab_blob).toBe(first)
})

test("an iPhone's shell sees to the addresses itself", () => {
  vi.spyOn(platformInfo, 'isNative').mockImplementation((os) => os === 'iOS')
  contentHtml.convertWebLinks()
  expect(state.json_Tab_buf?.tabs[0]?.tab_blob).toBe(page)
})
