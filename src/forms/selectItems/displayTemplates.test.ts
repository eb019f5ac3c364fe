import { expect, test } from 'vitest'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import { openForm, type FieldDefinition } from '../index.ts'
import { displayTemplates, type DisplayTemplateItem } from './displayTemplates.ts'

await startTestApp([])
const owner = openForm('Booking', { fields: { 1: { type: 'number', name: 'party', value: '4' } } })

/** The fields in the order in which the form shows them. */
const resolve = (template: DisplayTemplateItem[], record: unknown) =>
  Object.values(displayTemplates.resolve(owner, template, record)).sort(
    (a, b) => Number(a.order) - Number(b.order),
  )

/** A field as one line: the words of a header, or the name of a field with the range of its choices. */
function summary({ type, name, title, child }: FieldDefinition): string {
  if (type === 'header') return (title ?? '').replace(/<[^>]*>/g, '')
  return child ? `${name} ${child[0]?.name ?? 'none'}-${child.at(-1)?.name ?? ''}` : `${type} ${name}`
}

test('a template turns a record into fields, in their order', () => {
  const record = {
    name: 'Loft',
    id: 7,
    views: [{ at: 'a.png', of: 'Stairs' }],
  }
  const fields = resolve(
    [
      { data: { type: 'template', value: '<h2>{name}{gone}</h2>' } },
      { type: 'header', data: { type: 'data', value: 'name' } },
      { type: 'header', data: { type: 'data', value: 'gone' } },
      { type: 'chargeBasis', data: { value: { chargeBasis: { path: 'id', 7: 'per_item' }, charge: {} } } },
      {
        type: 'hidden',
        data: { value: 'room' },
        default_value: { type: 'data', value: 'id' },
      },
      { type: 'selectGroup', data: { type: 'data', value: 'seats', min: 3, max: 1 } },
      {
        type: 'picturePanel',
        data: { type: 'data', value: 'views', pathObj: { url: 'at', description: 'of' } },
      },
      { type: 'unknown', data: { value: 'x' } },
      { type: 'submitButton', data: { value: 'Book' } },
    ],
    record,
  )
  expect(fields[0]?.title).toBe('<h2>Loft</h2>')
  expect(fields.slice(1).map(summary)).toEqual([
    'Loft',
    '',
    'Quantity 1-10',
    'Total cost: {calc}',
    'hiddenfield room',
    'seats 1-1',
    'picturePanel picturePanel',
    'submitButton SelectButton',
  ])
  expect(fields.find(({ name }) => name === 'room')?.value).toBe(7)
  expect(fields.find(({ type }) => type === 'picturePanel')?.option).toEqual({
    panelDetails: { data: [{ url: 'a.png', description: 'Stairs' }] },
  })
})

const kinds = { path: 'basis', item: 'per_item', night: 'per_night', guest: 'per_person', room: 'per_room' }
const charges: [basis: string, more: object, expected: string[]][] = [
  ['item', {}, ['Quantity 1-10', 'Total cost: &pound;{calc}']],
  ['night', { min: 'least', max: 'most' }, ['Quantity 0-3', 'Nights 0-3', 'Total cost: &pound;{calc}']],
  ['item', { max: 'least' }, ['Quantity 1-10', 'Total cost: &pound;{calc}']],
  ['guest', { max: 'gone', People: 'Heads' }, ['Heads 1-10', 'Total cost: &pound;{calc}']],
  ['constructor', {}, []],
]
test.each(charges)('a charge by %s with %j asks for what it needs', (basis, more, expected) => {
  const value = { chargeBasis: kinds, charge: { total: 'price', currency: 'money' }, ...more }
  const record = { basis, price: 40, money: 'GBP', least: 0, most: 3 }
  expect(resolve([{ type: 'chargeBasis', data: { value } }], record).map(summary)).toEqual(expected)
})

test.each([
  [{}, '£0'],
  [{ price: '' }, '£0'],
  [{ price: 'POA' }, '£'],
  [{ price: '1,250.00' }, '£1250'],
])('what costs %j comes to %s', (price, cost) => {
  const value = { chargeBasis: kinds, charge: { total: 'price', currency: 'GBP' } }
  const fields = displayTemplates.resolve(owner, [{ type: 'chargeBasis', data: { value } }], {
    basis: 'item',
    ...price,
  })
  expect(openForm('Item', { fields }).panel.el.textContent?.split('Total cost: ')[1]).toBe(cost)
})

/** What a form with these fields would send after the given choices. */
function bookHotel(basis: string, prices: object, limits: object, choices: Record<string, string>) {
  const value = { chargeBasis: kinds, ...limits }
  const record = { basis, currencyCode: 'GBP', adultTax: 10, childTax: '5', ...prices }
  const fields = displayTemplates.resolve(
    owner,
    [{ type: 'genaresHotelChargeBasis', data: { value } }],
    record,
  )
  const form = openForm('Hotel', { fields })
  for (const [name, choice] of Object.entries(choices)) form.getField(name)?.setValue(choice)
  const texts = Object.values(fields).map(summary)
  return { sent: form.getData(), texts, shown: form.panel.el.textContent }
}

const two = { min: 0, max: 2 }

test('a hotel charges adults and children apart', () => {
  const prices = { adultPrice: 100, childPrice: '50' }
  const limits = { adult: two, children: two, nights: { min: 1, max: { type: 'data', value: 'gone' } } }
  const choices = { QuantityAdult: '3', numAdultsQuantity: '2', QuantityChild: '1', numChildrenQuantity: '1' }
  const night = bookHotel('night', prices, limits, choices)
  expect(night.texts.slice(0, 3)).toEqual([
    'Adult  &pound;100 per night',
    'QuantityAdult 1-50',
    'numAdultsQuantity 0-2',
  ])
  expect(night.sent).toMatchObject({
    totalPrice: 650,
    Quantity: 7,
    totalTax: 65,
    numAdults: 6,
    numChildren: 1,
    adultPrice: 100,
    childPrice: 50,
    adultTax: 10,
    childTax: 5,
  })
  expect(night.shown).toContain('Total cost: £650')

  const guest = bookHotel('guest', prices, limits, { numAdults: '2', numChildren: '1' })
  expect(guest.sent).toMatchObject({ totalPrice: 250, Quantity: 3, totalTax: 25 })
})

const single: [string, object, object, string, string, object][] = [
  // The limit is what stands in the owning form.
  ['room', { adultPrice: 100 }, { room: { max: { type: 'field', value: 'party' } } }, 'numAdults', '1-4', {}],
  ['guest', { adultPrice: 80 }, { adult: two, children: two }, 'numAdults', '1-4', { adultPrice: 80 }],
  [
    'item',
    { childPrice: 40 },
    { adult: two, children: two, items: two },
    'numChildren',
    '0-2',
    { childTax: 5 },
  ],
  ['item', {}, { adult: two, children: two }, 'numAdults', '1-1', { totalPrice: 0 }],
  ['item', { adultPrice: '1,250.00' }, {}, 'numAdults', '1-1', { totalPrice: 1250 }],
]
test.each(single)('a hotel with one price by %s, %j', (basis, prices, limits, name, range, sent) => {
  const { texts, sent: values } = bookHotel(basis, prices, limits, {})
  expect(texts).toContain(`${name} ${range}`)
  expect(values).toMatchObject(sent)
})
