import { afterEach, describe, expect, test } from 'vitest'
import { hundredths, inCents, prices, readAmount, timesHundred } from './prices.ts'
import { state } from './state.ts'
import type { Currency } from './types.ts'

const pounds = { symbol: '&pound;', decimal_places: '2', decimal_separator: '.', thousands_separator: ',' }

afterEach(() => {
  state.currency = {}
  state.json_MenuInfo = undefined
})

describe('amounts to send', () => {
  test.each<[Currency | '', number | string, string]>([
    [pounds, 12, '12.00'],
    [pounds, '12.5', '12.50'],
    [pounds, 12.345, '12.35'],
    [pounds, -0.005, '0.00'],
    [pounds, '', ''],
    [pounds, 'ten', 'NaN.00'],
    [{ decimal_places: '0' }, 12.5, '12.'],
    [{ decimal_places: '1' }, 12.35, '12.3'],
    [{ decimal_places: '3' }, 12.5, '12.500'],
    ['', 12.5, '12.5'],
    ['', 12, '12.'],
  ])('%j %s: %s', (currency, amount, text) => {
    state.currency = currency
    expect(prices.add_point_value(amount)).toBe(text)
  })
})

describe('prices to show', () => {
  test.each<[Currency | '', number | string, string]>([
    [pounds, '1234.5', '1,234.50'],
    [pounds, '1,234,567.891', '1,234,567.89'],
    [pounds, -123456, '-123,456.00'],
    [pounds, '', '0.00'],
    [pounds, 'ten', 'NaN'],
    [{ ...pounds, decimal_places: '0' }, '12.5', '13'],
    [{ decimal_places: '3', decimal_separator: ',', thousands_separator: '.' }, 1234.5, '1.234,500'],
    [{ ...pounds, decimal_separator: null, thousands_separator: null }, 1234.5, '1234.50'],
    ['', 1234.5, '1234.50'],
  ])('%j %s: %s', (currency, price, text) => {
    state.currency = currency
    expect(prices.formatPriceForDisplay(price)).toBe(text)
  })
})

test.each([
  ['1,250.00', 1250],
  [' 4.5 ', 4.5],
  ['10%', 10],
  ['POA', undefined],
  ['', undefined],
  [null, undefined],
])('the amount %j is read as %s', (text, amount) => {
  expect(readAmount(text)).toBe(amount)
})

test('no amount loses a penny on its way to hundredths', () => {
  for (let pence = 0; pence <= 200_000; pence++) {
    if (hundredths(pence / 100) !== pence) expect.fail(`${pence} became ${hundredths(pence / 100)}`)
  }
  expect([timesHundred(1.15), hundredths(1.005), inCents(-0.295)]).toEqual([115, 101, -0.29])
})

test('a price with its symbol is plain text', () => {
  state.currency = pounds
  expect(prices.formatPriceWithSymbol('1045.5')).toBe('£1,045.50')
  expect(prices.formatPriceWithSymbol(-3)).toBe('-£3.00')
  state.currency = { ...pounds, symbol: 'A$' }
  expect(prices.formatPriceWithSymbol(3)).toBe('A$3.00')
})

test('currencies are found by the first match', () => {
  expect(prices.getCurrencyCodeFromSymbol('$')).toBe('USD')
  expect(prices.getCurrencyCodeFromSymbol('NZD')).toBe('NZD')
  expect(prices.getCurrencyCodeFromSymbol('£')).toBe(false)
  expect(prices.getCurrencySymbolFromCode('CAD')).toBe('$')
  expect(prices.getCurrencySymbolFromCode('XYZ')).toBe(false)
  state.currency = { iso: '', symbol: '&euro;' }
  expect(prices.getCurrencyCode()).toBe('EUR')
  state.currency = { iso: 'GBP', symbol: '&euro;' }
  expect(prices.getCurrencyCode()).toBe('GBP')
})

test('menu prices and padding', () => {
  expect(prices.getPriceFromItemId(3)).toBe(0)
  state.json_MenuInfo = [{ id: '3', name: 'Soup', category: 'Lunch', price: '4.50' }]
  expect(prices.getPriceFromItemId(3)).toBe('4.50')
  expect(prices.zeroPadding(7)).toBe('07')
  expect(prices.zeroPadding(5, 3)).toBe('005')
  expect(prices.zeroPadding('123')).toBe('123')
})
