import { beforeEach, expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { ProductList } from './productList.ts'
import { ProductPages, type ProductQuery } from './productPages.ts'
import type { ShopProduct } from './types.ts'

const product = (Title: string, Price: number, more: Partial<ShopProduct> = {}): ShopProduct => ({
  Title,
  Single: { SKU: Title, Price },
  ...more,
})
const many = (count: number, name = 'p') =>
  Array.from({ length: count }, (_, at) => product(`${name}${at}`, at))

let asked: string[]
/** What the service answers next: a page, or a promise of one. */
let answers: unknown[]

beforeEach(() => {
  state.currency = { decimal_places: '2' }
  asked = []
  answers = []
  vi.stubGlobal('fetch', async (_: string, { body }: { body: URLSearchParams }) => {
    asked.push(body.toString())
    const answer = await answers.shift()
    if (answer instanceof Error) throw answer
    return new Response(JSON.stringify({ Record: answer }))
  })
})

function pagesOf(query: Partial<ProductQuery> = {}) {
  const told: string[] = []
  const pages = new ProductPages({ kind: 'dept', name: 'Tools', ...query }, (message) => told.push(message))
  return { pages, told }
}

test('products in several forms are numbered through all pages, whatever their SKU looks like', async () => {
  const forms = [
    { SKU: 'M1', Price: '1,200', Quantity: 0 },
    { SKU: 'M2', Price: 9, Quantity: '2' },
  ]
  const group = product('Mug', 0, { Single: false, Multi: forms })
  const tricky = product('subgroup-5', 1)
  answers = [
    { Page: '1', Pages: '2', Products: many(20) },
    { Page: '2', Pages: '2', ListingBaseDir: 'https://a.test/', Products: [tricky, null, group] },
  ]
  const { pages } = pagesOf({ id: '0' })
  await pages.load(true)
  const rows = await pages.load(false)
  expect(rows?.map(({ SKU, group, Price, isSoldOut }) => [SKU, group, Price, isSoldOut])).toEqual([
    ['subgroup-5', undefined, '1.00', false],
    ['group-21', 21, '1200.00', false],
  ])
  expect(asked).toEqual([
    'page=1&appcode=trelvosk&pageSize=20&category=Tools&ID=0',
    'page=2&appcode=trelvosk&pageSize=20&category=Tools&ID=0',
  ])
})

test.each([
  [{ Page: '1', Pages: 1, Products: many(20) }, false],
  [{ Page: 1, Pages: '3', Products: many(20) }, true],
  [{ Page: 1, Pages: 3, Products: many(3) }, false],
])('more can be loaded while pages are left: %#', async (answer, hasMore) => {
  answers = [answer]
  const { pages } = pagesOf()
  await pages.load(true)
  expect(pages.hasMore).toBe(hasMore)
})

test('only a first page that brings nothing is told of', async () => {
  answers = [{ Products: [] }, new Error('offline'), new Error('offline')]
  const { pages, told } = pagesOf()
  await pages.load(true)
  await pages.load(true)
  await pages.load(false)
  expect(told).toEqual([
    'Temporarily out of stock, please try later.',
    'Temporarily out of stock - please try later.',
  ])
})

test('an answer that comes after a refresh is not mixed into the list', async () => {
  let answerLate = (_: unknown) => {}
  const late = new Promise((resolve) => (answerLate = resolve))
  answers = [{ Page: 1, Pages: 2, Products: many(20) }, late, { Page: 1, Pages: 1, Products: many(2, 'new') }]
  const { pages } = pagesOf()
  await pages.load(true)
  const old = pages.load(false)
  await pages.load(true)
  answerLate({ Page: 2, Pages: 2, Products: many(5, 'old') })
  expect(await old).toBeUndefined()
  expect(pages.data.Products.map(({ Title }) => Title)).toEqual(['new0', 'new1'])
})

test('a chosen order keeps equal rows as they were, and takes in what is loaded later', async () => {
  const row = (Title: string, Price: string) => ({ Title, Price, SKU: Title, Image: '' })
  const batches = [[row('b', '5.00'), row('c', '9.99'), row('a', '5.00')], [row('D', '7.00')]]
  const list = new ProductList({ load: () => Promise.resolve(batches.shift()), hasMore: () => true })
  document.body.replaceChildren(list.el)
  Object.assign(Element.prototype, { scrollIntoView: () => {} })
  const titles = () => list.store.all().map(({ Title }) => Title)
  list.shown = true
  list.markRendered()
  await vi.waitFor(() => expect(titles()).toEqual(['b', 'c', 'a']))
  list.sortBy('Price High -> Low')
  expect(titles()).toEqual(['c', 'b', 'a'])
  list.el.querySelector<HTMLElement>('.list-end button')?.click()
  await vi.waitFor(() => expect(titles()).toEqual(['c', 'D', 'b', 'a']))
})
