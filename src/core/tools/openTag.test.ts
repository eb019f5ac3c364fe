import { expect, test } from 'vitest'
import { openTag } from './openTag.ts'

test.each([
  [`<a onclick=take('`, 'onclick', `take('`],
  [`<a onclick=take(1,\u00a0"`, 'onclick', `take(1,\u00a0"`],
  [`<a title=it's rel="a=" onclick = "take('`, 'onclick', `"take('`],
  [`<a title= onclick="take('`, 'title', `onclick="take('`],
])('%s ends in the attribute %s', (html, name, begun) => {
  expect(openTag(`<!--><!-- " --!><p title=">">it's</p>${html}`)).toEqual({ tag: html, name, begun })
})
