import { afterEach, describe, expect, test } from 'vitest'
import { hundredths, inCents, prices, readAmount, readNumber, timesHundred } from './prices.ts'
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
    [pounds, '12 cups', 'NaN'],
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
  ['1,000', 1000],
  ['12,34,567', 1234567],
  ['3,95', 3.95],
  ['2,5', 2.5],
  ['1.250,50 €', 1250.5],
  ['1 250,50', 1250.5],
  ['1\u00a0250\u202f000 kr', 1250000],
  ["1'250.00", 1250],
  ['CHF 1’250.50', 1250.5],
  ['1 25', 1],
  // What follows is a size.
  ['4.50 / 0,5 l', 4.5],
  ['4.99 750ml', 4.99],
  ['4,50 500 ml', 4.5],
  ['5 500g', 5],
  ['5 500 ML', 5],
  ['1 250 500g', 1250],
  // What follows only begins like one.
  ["2 500 l'unité", 2500],
  ['1 250 lördag', 1250],
  ['12€50', 12.5],
  ['-£3.95', -3.95],
  [' 4.5 ', 4.5],
  ['10%', 10],
  ['POA', undefined],
  ['', undefined],
  [null, undefined],
])('the amount %j is read as %s', (text, amount) => {
  state.currency = { symbol: 'CHF' }
  expect(readAmount(text)).toBe(amount)
})

test.each([
  ['Rs', 'Rs.500', 500],
  ['Rs', 'Rs. 1,250', 1250],
  ['Rs.', 'Rs.500', 500],
  ['kr', '12,50kr.', 12.5],
  ['kr', 'kr12.50', 12.5],
  ['$', '$.50', 0.5],
])('where prices are in %s, %j is read as %s', (symbol, text, amount) => {
  state.currency = { symbol }
  expect(readAmount(text)).toBe(amount)
})

test.each([
  ['1,250.00', 1250],
  ['-12,50', -12.5],
  ['1 250,50', 1250.5],
  ['£1,250.00', 1250],
  ['0800 123 456', undefined],
  ['12 cups', undefined],
  [false, undefined],
])('the number %j is read as %s', (text, number) => {
  expect(readNumber(text)).toBe(number)
})

test('no amount loses a penny on its way to hundredths', () => {
  for (let pence = 0; pence <= 200_000; pence++) {
    if (hundredths(pence / 100) !== pence) expect.fail(`${pence} became ${hundredths(pence / 100)}`)
  }
  expect([timesHundred(1.15), hundredths(1.005), inCents(-0.295)]).toEqual([115, 101, -0.29])
  state.currency = { decimal_places: '0' }
  expect([inCents(78.8), hundredths(78.8)]).toEqual([79, 7880])
})

test('a price with its symbol is plain text', () => {
  state.currency = pounds
  expect(prices.formatPriceWithSymbol('1045.5')).toBe('£1,045.50')
  expect(prices.formatPriceWithSymbol(-3)).toBe('-£3.00')
  expect(prices.formatPriceWithSymbol('2,50')).toBe('£2.50')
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
  state.currency = { symbol: '£' }
  expect(prices.getCurrencyCode()).toBe('GBP')
  state.currency = { iso: 'GBP', symbol: '&euro;' }
  expect(prices.getCurrencyCode()).toBe('GBP')
  state.currency = { symbol: '$' }
  const codes = ['MX', 'US', 'GB'].map((app_country_code) => {
    state.json_AboutInfo = { app_country_code }
    return prices.getCurrencyCode()
  })
  expect(codes).toEqual(['MXN', 'USD', 'USD'])
})

test('menu prices and padding', () => {
  expect(prices.getPriceFromItemId(3)).toBe(0)
  state.json_MenuInfo = [{ id: '3', name: 'Soup', category: 'Lunch', price: '4.50' }]
  expect(prices.getPriceFromItemId(3)).toBe('4.50')
  expect(prices.zeroPadding(7)).toBe('07')
  expect(prices.zeroPadding(5, 3)).toBe('005')
  expect(prices.zeroPadding('123')).toBe('123')
})
