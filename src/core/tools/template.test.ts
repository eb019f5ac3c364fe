import { expect, test } from 'vitest'
import { listFunctions, templates } from './template.ts'

const order = {
  name: 'Tea & <cake>',
  price: 12.5,
  free: 0,
  address: { city: 'Ely' },
  'First nâme': 'Ann',
  items: [{ name: 'Scone' }, { name: 'Bun', extra: true }],
  tags: ['a', 'b'],
  none: [],
  unticked: [null, null],
  ticked: [null, 'morning'],
}
const row = { name: 'Room', selectedValues: { Nights: 3, Rooms: 2, Note: 'late_in', Zero: 0 } }

test.each([
  ['{name}', 'Tea & <cake>'],
  ['{name:htmlEncode}', 'Tea &amp; &lt;cake&gt;'],
  ['{address.city} {items[1].name} {free} {tags} {First nâme}', 'Ely Bun 0 a,b Ann'],
  ['<{missing}{address.street}{constructor}>', '<>'],
  ['{address:htmlEncode}', 'Ely'],
  ['{each items}{name}{if extra}!{else},{/if}{/each}', 'Scone,Bun!'],
  ['{each tags}[{.}]{/each}{each missing}x{/each}', '[a][b]'],
  ['{if price > 10}dear{/if}{if price > 20}very{/if}{if none}some{else}none{/if}', 'dearnone'],
  ['{unticked}{if unticked}x{/if}{if ticked}{ticked}{/if}', 'morning'],
  ['{if missing > 1}x{/if}{if (}x{/if}', ''],
])('%s', (template, text) => {
  expect(templates.fill(template, order)).toBe(text)
})

test.each([
  'a { color: red } b{margin:0} {} {"a":1} ${ } {name:money}',
  'an end without a beginning {/each}{/if}',
  '{alert(1)} {name.toString()} {constructor("x")} {format_text(name, }',
])('unknown markup stays: %s', (template) => {
  expect(templates.fill(template, order)).toBe(template)
})

test('a block that is not closed is text, and what stands in it is still filled', () => {
  expect(templates.fill('{if price}{address.city}', order)).toBe('{if price}Ely')
  expect(templates.fill('{each items}{if name}{name}{/each}', order)).toBe(
    '{each items}{if name}Tea & <cake>{/each}',
  )
})

test('the caller may change values, and learns where they stand', () => {
  const seen = (text: string, tag: string) => `${tag ? 'tag' : 'text'}:${text}`
  expect(templates.fill('<a href="{price}">{price}</a>{free}', order, seen)).toBe(
    '<a href="tag:12.5">text:12.5</a>text:0',
  )
})

test('the five functions work in templates', () => {
  const template =
    '{listItemGetTotalCost(row, 40, "base_cost * Nights")}|{listItemSelectedValues(row, ["Rooms", "Beds"])}|' +
    '{format_text(\'PER_NIGHT\')}|{clearImageSizeGenares("a.test/1/max300")}|{fetchSelectedValues(row)}'
  expect(templates.fill(template, row)).toBe(
    '120|Rooms: 2    |per night|a.test/1|Nights: 3 Rooms: 2 Note: late_in Zero: 0 ',
  )
})

test.each([
  ['40', 'base_cost * Nights', 120],
  ['12.50', 'base_cost + 5', 17.5],
  ['1,250.00', 'base_cost * Nights', 3750],
  [' ', 'base_cost * Nights', 0],
  [40, 'base_cost * Beds', 40],
  [40, 'Nights Rooms', 32],
  [40, 'base_cost * Note', 40],
  [40, 'base_cost / Zero', '40'],
  [undefined, 'base_cost + ( 2 * Rooms )', 4],
])('total of %s by "%s"', (base, formula, total) => {
  expect(listFunctions.listItemGetTotalCost(row, base, formula)).toBe(total)
})

test('a row that is not chosen yet shows its base cost', () => {
  expect(listFunctions.listItemGetTotalCost({}, 40, '1 + 1')).toBe('40')
  expect(listFunctions.fetchSelectedValues({}) + listFunctions.listItemSelectedValues({}, ['a'])).toBe('')
})
