import { expect, test, vi } from 'vitest'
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
