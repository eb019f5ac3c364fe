import { describe, expect, it } from 'vitest'
import { sanitise } from './sanitise.ts'

function clean(text: string): string {
  const box = document.createElement('div')
  box.append(sanitise(text))
  return box.innerHTML
}

describe('HTML from outside', () => {
  it.each([
    '<p>Two <b>words</b><br>and a line</p>',
    '<table><tbody><tr><td colspan="2">1</td></tr></tbody></table>',
    '<img src="https://host/a.png" alt="A">',
    '<span style="color: red;">red</span>',
  ])('keeps %s', (text) => {
    expect(clean(text)).toBe(text)
  })

  it.each([
    ['scripts', 'a<script>boom()</script>b', 'ab'],
    ['handlers', '<b onclick="boom()">x</b>', '<b>x</b>'],
    ['frames and forms', '<iframe src="about:blank"></iframe><form><i>x</i></form>', '<i>x</i>'],
    ['script addresses', '<img src=" java\nscript:boom()">', '<img>'],
    ['data pages', '<img src="data:text/html,boom">', '<img>'],
    ['foreign content', '<svg><a href="javascript:boom()">x</a></svg>y', 'y'],
    ['what could cover the screen', '<p style="position: fixed; top: 0">x</p>', '<p>x</p>'],
    ['requests from styles', '<p style="background-image: url(https://host/t)">x</p>', '<p>x</p>'],
  ])('drops %s', (_, text, expected) => {
    expect(clean(text)).toBe(expected)
  })

  it('opens links beside the player', () => {
    expect(clean('<a href="https://host/">x</a>')).toBe(
      '<a href="https://host/" target="_blank" rel="noopener noreferrer">x</a>',
    )
  })
})
