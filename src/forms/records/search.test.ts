import { expect, test } from 'vitest'
import { Search } from './search.ts'

const names = ['Big Red Boxes', 'Red bag', 'a+b', '(x', undefined, 'Blue box']
const rows = names.map((name) => ({ item: { name } }))

test.each([
  ['red box', ['Big Red Boxes']],
  ['BOX', ['Big Red Boxes', 'Blue box']],
  ['a+b', ['a+b']],
  ['(x', ['(x']],
  ['  ', names],
  ['undefined', []],
])('a search for "%s"', (text, found) => {
  const search = new Search('item.name', 1, () => {})
  const input = search.bar.el.querySelector('input')
  if (input) input.value = text
  expect(search.find(rows)).toEqual(rows.filter(({ item }) => found.includes(item.name)))
})
