import { expect, test } from 'vitest'
import { addMethods, addOlderNames } from './publishedMethods.ts'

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
