import { render } from 'lit-html'
import { expect, it } from 'vitest'
import { rowFrom } from './rowTemplate.ts'

const hostile = `a onclick=harm() "' onclick=harm() \\');harm();('<img src=x onerror=harm()>`

it.each([
  '<p title={text}>x</p>',
  '<p lang="a > b" title="{text}">x</p>',
  '<p {if size > 1}lang="en"{/if} title="{ending}">x</p>',
  '<a href="{link}">x</a>',
  `<a rel="a=" href='{link}'>x</a>`,
  '<a href="{parts[0]}{parts[1]}">x</a>',
  '<a href="{each parts}{.}{/each}">x</a>',
  '<a href="{scheme}:{text}">x</a>',
  '<p>under <{tag}</p>',
])('%s lets no record act', (template) => {
  const row = document.createElement('div')
  const parts = [' java\n', 'script:harm()']
  const more = { size: 2, ending: '" onclick="harm()', link: parts.join(''), parts, scheme: 'javascript' }
  render(rowFrom(template, { text: hostile, tag: 'a onclick=harm()>', ...more }), row)
  expect(row.querySelector('p, a')).not.toBeNull()
  expect(row.querySelector('[onclick]')).toBeNull()
  expect(row.querySelector('a')?.protocol).not.toBe('javascript:')
})

it.each([
  `<a onclick="take('{text}')">x</a>`,
  `<a onclick="take('{text:htmlEncode}')">x</a>`,
  `<a href="javascript:take('{text}')">x</a>`,
  `<a title='a=' onclick="take(&quot;{text}&quot;)">x</a>`,
  `<!-- <b title="> --><a onclick="take('{text}')">x</a>`,
  `<style><!-- p { color: red } </style><a onclick="take('{text}')">x</a>`,
])('%s hands a record over to the function of the owner as a text', (template) => {
  const row = document.createElement('div')
  render(rowFrom(template, { text: hostile }), row)
  const taken: string[] = []
  const harm = () => taken.push('harm')
  const link = row.querySelector('a')
  const code = link?.getAttribute('onclick') ?? link?.getAttribute('href')?.replace('javascript:', '') ?? ''
  new Function('take', 'harm', code)((text: string) => taken.push(text), harm)
  expect(taken).toEqual([hostile])
})

it.each([
  `<iframe srcdoc="<a href='{link}'>x</a>"></iframe>`,
  `<iframe srcdoc="<a href=&apos;{scheme}:harm()&apos;>x</a>"></iframe>`,
  '<svg><a><animate attributeName="href" values="#;{link}" /></a></svg>',
  '<svg><a><set attributeName="href" to="{scheme}:harm()" /></a></svg>',
])('%s leads to no script', (template) => {
  const row = document.createElement('div')
  render(rowFrom(template, { link: 'javascript:harm()', scheme: 'javascript' }), row)
  expect(row.innerHTML).toContain('href')
  expect(row.innerHTML).not.toContain('javascript')
})

it('a word that also begins an address stays one', () => {
  const row = document.createElement('div')
  const template = `<p title="{text}" onclick="open('{text}')" aria-label="{text}: {more}" cite="/{text}">x</p>`
  render(rowFrom(template, { text: 'JavaScript', more: "what's new" }), row)
  const texts = [...(row.querySelector('p')?.attributes ?? [])].map(({ value }) => value)
  const all = ['JavaScript', "open('JavaScript')", "JavaScript: what's new", '/JavaScript']
  expect(texts).toEqual(all)
})
