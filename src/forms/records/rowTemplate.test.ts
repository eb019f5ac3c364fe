import { render } from 'lit-html'
import { expect, it } from 'vitest'
import { rowFrom } from './rowTemplate.ts'

const hostile = `a onclick=harm() "' onclick=harm() \\');harm();('<img src=x onerror=harm()>`

it.each([
  ['<p title={text}>x</p>', (row: Element) => row.querySelector('[onclick]')],
  ['<p lang="a > b" title="{text}">x</p>', (row: Element) => row.querySelector('[onclick]')],
  ['<a href="{link}">x</a>', (row: Element) => row.querySelector('a')?.getAttribute('href')],
])('%s lets no record act', (template, findHarm) => {
  const row = document.createElement('div')
  render(rowFrom(template, { text: hostile, link: ' java\nscript:harm()' }), row)
  expect(row.querySelector('p, a')).not.toBeNull()
  expect(findHarm(row)).toBeFalsy()
})

it('hands a record over to the functions of the owner as a text', () => {
  const row = document.createElement('div')
  render(rowFrom(`<p onclick="take('{text}')">x</p>`, { text: hostile }), row)
  const taken: string[] = []
  const harm = () => taken.push('harm')
  const code = row.querySelector('p')?.getAttribute('onclick') ?? ''
  new Function('take', 'harm', code)((text: string) => taken.push(text), harm)
  expect(taken).toEqual([hostile])
})
