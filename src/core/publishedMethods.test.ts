import { expect, test } from 'vitest'
import { addMethods, addOlderNames, moveMembers, moveMethods } from './publishedMethods.ts'

class Cart {
  items = ['tea']
  count(): number {
    return this.items.length
  }
}
const prices = { total: (cart: Cart, each: number) => cart.count() * each }

/** The cart as patches see it. */
interface Patched {
  _total: (each: number) => number
  _count: () => number
  _items: string[]
}

test('a patch replaces a method by wrapping it, for those who call it by either name', () => {
  addMethods(Cart, prices, { _total: 'total' })
  addOlderNames(Cart, { _count: 'count', _items: 'items' })
  const methods = Cart.prototype as unknown as Patched
  const cart = new Cart()
  const seen = cart as unknown as Patched
  expect([seen._total(3), seen._count(), seen._items]).toEqual([3, 1, ['tea']])

  const { _total: total, _count: count } = methods
  methods._total = function (each) {
    return total.call(this, each) + 1
  }
  methods._count = function () {
    return count.call(this) * 2
  }
  expect([prices.total(cart, 3), cart.count()]).toEqual([7, 2])
})

test('members that have moved to older names are replaced there, with the others at hand', () => {
  const words = { unit: 'point', amount: (count: number) => `${count} ${words.unit}` }
  const Helper = {} as { Unit: string; GetAmount: (count: number) => string }
  moveMembers(words, Helper, { Unit: 'unit', GetAmount: 'amount' })
  Helper.Unit = 'star'
  expect([words.amount(2), Helper.GetAmount(3)]).toEqual(['2 star', '3 star'])
  Helper.GetAmount = function (count) {
    return `${this.Unit}: ${count}`
  }
  expect(words.amount(2)).toBe('star: 2')
})

test('a class that a patch derives, or a method that it replaces, serves those who use the plain names', () => {
  class Box {
    open(): string {
      return 'open'
    }
  }
  moveMethods(Box, { OpenBox: 'open' })
  const Published = Box as unknown as new () => Box & { OpenBox: () => string }
  class Patched extends Published {
    override OpenBox = () => `wide ${Published.prototype.OpenBox.call(this)}`
  }
  expect([new Box().open(), new Patched().open()]).toEqual(['open', 'wide open'])
  Published.prototype.OpenBox = () => 'shut'
  expect([new Box().open(), new Patched().open()]).toEqual(['shut', 'wide shut'])
})
