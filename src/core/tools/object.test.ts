import { expect, test, vi } from 'vitest'
import { objectTools } from './object.ts'

const order = {
  a: { b: null },
  items: [
    { price: 2.5, name: 'Tea', supplier: { id: 1 }, qty: 1 },
    { price: '1.25', name: 'Cake', supplier: { id: 2 } },
  ],
  form: [{ item: { price: 2 } }, { item: { price: '3' } }],
  zeros: [{ v: 0 }, { v: 'text' }, { v: null }],
  parts: [{ v: 0.1 }, { v: 0.2 }],
  typed: [{ v: '1,250.00' }, { v: '12,50' }, { v: '3' }, { v: 'free' }],
  discount: [{ v: '12,50' }, { v: '-12,50' }],
  'odd key': 1,
}

test.each<[string, unknown]>([
  ['a.b', null],
  ['items[1].name', 'Cake'],
  ['items["0"].supplier.id', 1],
  ['items.length', 2],
  ['items[].price', 3.75],
  ['items[].name', 'Cake'],
  ['items[].supplier', [{ id: 1 }, { id: 2 }]],
  ['form[s].price', 5],
  ['zeros[].v', 'text'],
  ['parts[].v', 0.3],
  ['typed[].v', 1265.5],
  ['discount[].v', 0],
  ['items[].qty', false],
  ['a.missing', false],
  ['items[].supplier.missing', false],
  ['constructor', false],
  ['a.__proto__', false],
  ['odd key', false],
  ['', false],
])('strictly at %s', (path, value) => {
  expect(objectTools.evalPath(order, path, true)).toEqual(value)
})

test('a miss that is not strict gives the object itself', () => {
  expect(objectTools.evalPath(order, 'missing')).toBe(order)
  expect(objectTools.evalPath('text', 'length')).toBe('text')
  expect(objectTools.evalPath(order, 'items[].qty')).toEqual([order.items[1]])
})

test('properties by a plain path, of the expected type', () => {
  const data = { numbers: { one: 1 }, list: ['x'] }
  expect(objectTools.getProperty(data, 'list.0', { expectedType: 'string' })).toBe('x')
  expect(objectTools.getProperty(data, 'numbers', { expectedType: 'string' })).toBeNull()
  for (const path of ['numbers.two', 'numbers.one.x.y', 'toString', '']) {
    expect(objectTools.getProperty(data, path)).toBeNull()
  }
})

test('the first item that meets a condition', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const items = [{ x: 1 }, { id: '3' }, { id: 3 }]
  expect(objectTools.findItemWithPropertyValue(items, 'id', 'value == 3')).toBe(items[1])
  expect(objectTools.findItemWithPropertyValue({ ...items }, 'id', 'value === 3')).toBe(items[2])
  expect(objectTools.findItemWithPropertyValue(items, 'id', 'value > 3')).toBe(false)
  expect(objectTools.findItemWithPropertyValue(null, 'id', 'value')).toBe(false)
  expect(log).not.toHaveBeenCalled()
  expect(objectTools.findItemWithPropertyValue(items, 'id', 'alert(value)')).toBe(false)
  expect(log).toHaveBeenCalledWith('resolveResponse_eval_failure', 'alert(value)')
})
