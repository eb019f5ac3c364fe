import { afterEach, expect, test } from 'vitest'
import { stringTools } from './string.ts'

const zone = process.env.TZ
afterEach(() => {
  if (zone === undefined) delete process.env.TZ
  else process.env.TZ = zone
})

test.each(['America/New_York', 'Asia/Tokyo'])('a day stays that day in %s', (place) => {
  process.env.TZ = place
  const write = (value: unknown, pattern: string) =>
    stringTools.applyFormats(value, [{ type: 'date', pattern }])
  expect(write('2024-03-05', 'DD/MM/YYYY')).toBe('05/03/2024')
  expect(write(new Date(2024, 2, 5, 23).getTime(), 'YY-MM DD DD')).toBe('24-03 05 DD')
  expect(write('soon', 'DD/MM')).toBe('NaN/NaN')
})

test('formats that are none change nothing', () => {
  expect(stringTools.applyFormats('', [{ type: 'date', pattern: 'YYYY' }])).toBe('')
  expect(stringTools.applyFormats('2024-03-05', undefined)).toBe('2024-03-05')
  expect(stringTools.applyFormats('2024-03-05', [{ type: 'money' }])).toBe('2024-03-05')
})

test('HTML', () => {
  expect(stringTools.escapeHtml(`<a b="c" d='&amp;'>`)).toBe(
    '&lt;a b=&quot;c&quot; d=&#039;&amp;amp;&#039;&gt;',
  )
  expect([1664, null].map((text) => stringTools.escapeHtml(text))).toEqual(['1664', ''])
  expect(stringTools.decodeSpecialHtml('Fish &amp; Chips&#8217; &nbsp;')).toBe('Fish & Chips’ &nbsp;')
  // Menus and directories show these as plain text.
  expect(stringTools.decodeSpecialHtml('&#8220;Entr&eacute;es&#8221; &pound;5 &#38;lt; &what;')).toBe(
    '“Entrées” £5 &lt; &what;',
  )
})

test('letter case, also of letters with accents', () => {
  expect(stringTools.toTitleCase('hello-world foo_bar öffnen BBC')).toBe('Hello-World Foo_bar Öffnen BBC')
  expect(stringTools.toTitleCase('HELLO', { forceLower: true })).toBe('Hello')
  expect(stringTools.toTitleCase(undefined)).toBeUndefined()
  expect(stringTools.toSentenceCase('HELLO there. how?  über ALL')).toBe('Hello there. How?  Über all')
})

test('numbers in texts', () => {
  expect([' 34px', '-5', 'px', '', 7].map((text) => stringTools.extractInteger(text))).toEqual([
    34,
    5,
    null,
    null,
    null,
  ])
})
