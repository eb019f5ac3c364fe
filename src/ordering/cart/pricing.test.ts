import { beforeEach, describe, expect, test } from 'vitest'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import type { AboutInfo } from '../../core/types.ts'
import type { CartItem, Offer } from '../types.ts'
import { cart } from './cart.ts'
import { pricing } from './pricing.ts'
import { shipping } from './shipping.ts'

const tenPercent: Offer = { type: 'percent', value: '10' }
const fixed = (value: string): Offer => ({ type: 'fixed', value })

function lines(...amounts: string[]): CartItem[] {
  return amounts.map((price, id) => ({
    id,
    name: 'Dish',
    category: 'Lunch',
    price,
    ordered_price: price,
    note: '',
  }))
}

function setAbout(about: AboutInfo): void {
  state.json_AboutInfo = about
}

beforeEach(() => {
  localStorage.clear()
  state.currency = {
    symbol: '&pound;',
    decimal_places: '2',
    decimal_separator: '.',
    thousands_separator: ',',
  }
  setAbout({})
  Object.assign(state, { firstOffer: false, redeem_discount_value: 0 })
  Object.assign(cart, { specialOffer: false, deliveryArea: null, tip: 0, lines: [] })
})

test('the items count what their lines say, commas or not', () => {
  cart.lines = lines('1,200.50', '0.10', '0.20', 'free')
  expect(pricing.itemsValue()).toBe(1200.8)
})

describe('offers', () => {
  test.each<[items: string, special: Offer | false, first: Offer | false, applied: unknown]>([
    ['20.00', tenPercent, fixed('2.00'), { ref: 'first_offer', value: '2.00', desc: '' }],
    ['30.00', tenPercent, fixed('2.00'), { ref: 'special_offer', value: '3.00', desc: ' (10%)' }],
    [
      '100.00',
      tenPercent,
      { type: 'percent', value: 9.5 },
      { ref: 'special_offer', value: '10.00', desc: ' (10%)' },
    ],
    [
      '20.00',
      { type: 'percent', value: '2,5%' },
      false,
      { ref: 'special_offer', value: '0.50', desc: ' (2,5%)' },
    ],
    ['20.00', false, fixed('2,50'), { ref: 'first_offer', value: '2.50', desc: '' }],
    ['20.00', false, false, undefined],
    ['20.00', { type: 'gift', value: 3 }, fixed('0'), undefined],
  ])('on %s', (items, special, first, applied) => {
    cart.lines = lines(items)
    cart.specialOffer = special
    state.firstOffer = first
    expect(pricing.appliedOffer()).toEqual(applied)
  })

  test.each(['first_offer_redeemed', 'prev_orders'])('the first order is over with "%s"', (key) => {
    cart.lines = lines('20.00')
    state.firstOffer = fixed('5')
    expect(pricing.getTotaltoPay()).toBe(15)
    local.setItem(key, 'true')
    expect(pricing.getTotaltoPay()).toBe(20)
  })
})

describe('delivery', () => {
  test.each([
    ['2.50', '15.00', 14.99, true],
    ['2.50', '15.00', 15, false],
    ['2.50', 'null', 500, true],
    ['1,000.00', '', 5, true],
    ['0.00', '15.00', 5, false],
    ['', '15.00', 5, false],
  ])('a cost of "%s", free from "%s": %s', (shipping_cost, shipping_free_price, value, isCharged) => {
    setAbout({ shipping_cost, shipping_free_price })
    expect(shipping.shippingCostApplies(value, 'Home Delivery')).toBe(isCharged)
    expect(shipping.shippingCostApplies(value, 'Collection')).toBe(false)
    expect(shipping.hasShippingCost()).toBe(Number(shipping_cost.replace(',', '')) > 0)
  })

  test("the area's costs replace those of the business", () => {
    setAbout({ shipping_cost: '9.00', shipping_free_price: '10.00' })
    cart.lines = lines('12.00')
    cart.deliveryArea = { deliveryCost: 2.5 }
    expect(pricing.getCosts('Home Delivery')).toEqual({ order: '12.00', shipping: '£2.50', total: '14.50' })
    cart.deliveryArea = { deliveryCost: 0, freeDeliveryOrderValue: 20 }
    expect(pricing.getCosts('Home Delivery').shipping).toBe('Free')
  })
})

describe('the amount to pay', () => {
  test('collected orders save their percentage, delivered ones pay the fee, both pay tax and tip', () => {
    setAbout({ shipping_cost: '2.50', collection_discount: '10%', tax_fee: '5', allow_tips: '1' })
    cart.lines = lines('20.00', '5.00')
    cart.tip = '1.5'
    expect(pricing.getTotaltoPay('Collection')).toBe(25 - 2.5 + 1.25 + 1.5)
    expect(pricing.getTotaltoPay('Home Delivery')).toBe(25 + 2.5 + 1.25 + 1.5)
    expect(pricing.getTotaltoPay()).toBe(25 + 1.25 + 1.5)
  })

  test('tips count where they are allowed, and only as amounts', () => {
    cart.lines = lines('10.00')
    cart.tip = '2'
    expect(pricing.getTotaltoPay()).toBe(10)
    setAbout({ allow_tips: 1 })
    expect(pricing.getTotaltoPay()).toBe(12)
    for (cart.tip of ['a lot', -3]) expect(pricing.getTotaltoPay()).toBe(10)
  })

  test('an offer above the value of the items makes no tax that is given back', () => {
    setAbout({ shipping_cost: '3.00', tax_fee: '7.25' })
    cart.lines = lines('0.99')
    cart.specialOffer = fixed('2.35')
    state.redeem_discount_value = 1.15
    expect(pricing.calculateSalesTaxFee()).toBe(0)
    expect(pricing.getTotaltoPay('Home Delivery')).toBe(0.49)
  })

  test('an order that costs nothing takes no tip', () => {
    setAbout({ allow_tips: '1', tax_fee: '10' })
    cart.lines = lines('12.00')
    cart.tip = 2
    state.redeem_discount_value = 50
    expect(pricing.calculatePriceBeforeSalesTax()).toBe(0)
    expect(pricing.getTotaltoPay('Collection')).toBe(0)
    expect(pricing.usedLoyalty()).toBe(14)
    state.redeem_discount_value = 0
    cart.specialOffer = fixed('15')
    expect(pricing.getTotaltoPay()).toBe(0)
  })
})
