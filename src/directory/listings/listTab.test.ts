import { beforeEach, expect, test, vi } from 'vitest'
import { calls } from '../../core/calls.ts'
import { state } from '../../core/state.ts'
import { Analytics } from '../../services/analytics.ts'
import { position } from '../../services/position.ts'
import { contentHooks } from '../../shell/contentActions.ts'
import { openPages } from '../../shell/page.ts'
import { openTestApp, page } from '../../shell/testApp.fixture.ts'
import { tiers } from '../../shell/tiers.ts'
import type { Panel } from '../../screen/index.ts'
import { directoryStore } from '../directoryStore.ts'
import { feature } from '../feature.ts'
import { ReviewModule } from '../reviews/reviews.ts'
import type { DirectoryListing } from '../types.ts'
import { listingExtras } from './extras.ts'
import { directoryLists } from './listTab.ts'
import { renewTabs } from './rootRows.ts'

/** What the service answers, by category; undefined for no connection. */
let replies: Record<string, unknown>
let asked: URL[]

beforeEach(() => {
  asked = []
  state.currentPosForDirectory = { lat: 1, lon: 2 }
  state.directoryReviewsEnabled = false
  vi.spyOn(position, 'getLocation').mockImplementation((done) => done?.())
  vi.spyOn(console, 'log').mockReturnValue(undefined)
  vi.stubGlobal('fetch', (address: string) => {
    const url = new URL(address)
    asked.push(url)
    const reply = replies[url.searchParams.get('directory_id') ?? 'tabs']
    return reply ? Promise.resolve(new Response(JSON.stringify(reply))) : Promise.reject(new TypeError())
  })
})

const listTab = (id: string, tab_blob: object[]) =>
  page(id, { name: 'directoryList', label: `Guide ${id}`, tab_blob })

const open = (...tabs: ReturnType<typeof page>[]) =>
  openTestApp([page('1'), ...tabs], { features: [{ tabTypes: feature.tabTypes ?? {} }] })

const rows = (panel: Panel | undefined) =>
  [...(panel?.el.querySelectorAll<HTMLElement>('.row-title') ?? [])].map((row) => row.textContent?.trim())

const tap = (panel: Panel | undefined, text: string) =>
  [...(panel?.el.querySelectorAll<HTMLElement>('.x-list-row, button') ?? [])]
    .find(({ textContent }) => textContent?.includes(text))
    ?.click()

test('several entries are rows of their own, that lead to categories and tabs', async () => {
  const viewed = vi.spyOn(Analytics, 'trackDirectoryCategoryView').mockReturnValue()
  const changed = vi.spyOn(contentHooks, 'changetotab').mockReturnValue()
  const app = await open(
    listTab('2', [
      { id: 10, name: 'Eat', type: 'standard', parent_id: 3 },
      { id: 1, name: 'News', type: 'standardTabLink' },
    ]),
  )
  replies = {
    10: { directory: [{ directory_id: 11, directory_name: 'Pubs &amp; Inns', directory_icon: '' }] },
    tabs: { tabs: [{ tab_id: 2, tab_blob: [{ id: 12, name: 'Sleep' }, { id: 13 }] }] },
  }
  app.setActiveItem(1)
  const card = app.activeItem as Panel
  await vi.waitFor(() => expect(rows(card)).toEqual(['Eat', 'News']))
  tap(card, 'News')
  expect(changed).toHaveBeenCalledExactlyOnceWith(1, 'News')
  tap(card, 'Eat')
  await vi.waitFor(() => expect(rows(openPages()[0])).toEqual(['Pubs & Inns']))
  expect(viewed.mock.calls).toEqual([
    ['News', 1, undefined],
    ['Eat', 10, 3],
  ])
})

test('of two tabs with one name, each has its own look', async () => {
  const tabs = ['#000002', '#000003'].map((bg, at) => ({ ...listTab(`${at + 2}`, []), label: 'Guide', bg }))
  const app = await open(...tabs)
  expect(app.items[2]?.el.innerHTML).toContain('#000003')
})

test('a pull renews the tabs where they are, and brings new ones', async () => {
  const inside = page('3')
  const tier = page('2', { name: 'tier', pages: [inside] })
  await open(tier, page('4'))
  const fresh = [
    { tab_id: 2, label: 'More places' },
    { tab_id: 3, label: 'Inns' },
    { tab_id: 5, name: 'tier', label: 'New' },
    { tab_id: 6, tab_parent_id: 5, label: 'Newer' },
  ]
  replies = { tabs: { tabs: [...fresh, null] } }
  await renewTabs()
  expect(tier).toMatchObject({ label: 'More places', pages: [{ label: 'Inns' }] })
  const tabs = state.json_Tab_buf?.tabs ?? []
  // The fourth is gone, but lists and links still lead to it.
  expect(tabs.map(({ tab_id }) => String(tab_id))).toEqual(['1', '2', '3', '4', '5', '6'])
  expect(tabs[4]?.pages).toEqual([tabs[5]])
})

test('a single entry is left out: its categories, listings or only listing are there at once, and failures can be retried', async () => {
  const viewed = vi.spyOn(Analytics, 'trackGEOListingItemView').mockReturnValue()
  const app = await open(
    listTab('2', [{ id: 20, name: 'Towns' }]),
    listTab('3', [{ id: 30, name: 'Shops' }]),
    listTab('4', [{ id: 40, name: 'Museum' }]),
  )
  replies = {
    20: { directory: [{ directory_id: 21, directory_name: 'Harrowby' }] },
    30: { location: [{ location_name: 'Baker' }, { location_name: 'Grocer' }] },
  }
  const buttons = () => app.docked[0]?.el.textContent
  app.setActiveItem(1)
  await vi.waitFor(() => expect(rows(app.activeItem as Panel)).toEqual(['Harrowby']))
  expect(buttons()).not.toContain('Map')
  app.setActiveItem(2)
  await vi.waitFor(() => expect(rows(app.activeItem as Panel)).toEqual(['Baker', 'Grocer']))
  expect(buttons()).toContain('Map')

  app.setActiveItem(3)
  const card = app.activeItem as Panel
  await vi.waitFor(() => expect(card.el.textContent).toContain('Try Again'))
  replies = {
    40: { location: [{ location_id: 5, location_name: 'Lock', location_blob: '<h1>The lock</h1>' }] },
  }
  tap(card, 'Try Again')
  await vi.waitFor(() => expect(card.el.textContent).toContain('The lock'))
  expect(buttons()).not.toContain('Map')
  app.setActiveItem(2)
  expect(buttons()).toContain('Map')
  app.setActiveItem(3)
  expect(viewed).toHaveBeenCalledTimes(2)
})

test('what is open now is asked for at each look but right after the start, and when the phone wakes', async () => {
  await open(listTab('2', [{ id: 30, name: 'Open now' }]))
  state.directory_cacheResults = false
  const places = (...names: string[]) => names.map((location_name) => ({ location_name }))
  directoryStore.saveListings(30, places('Baker', 'Grocer'))
  replies = { 30: { location: places('Grocer', 'Inn') } }
  const look = () => directoryLists.create('directoryList', 'Guide 2', false, '2')
  const first = look()
  await vi.waitFor(() => expect(rows(first)).toEqual(['Baker', 'Grocer']))
  expect(asked).toEqual([])
  vi.setSystemTime(Date.now() + 60_000)
  const second = look()
  await vi.waitFor(() => expect(rows(second)).toEqual(['Grocer', 'Inn']))
  // Late at night there is only one, and the phone sleeps until the morning.
  const inn = { location_id: 1, location_blob: 'The inn' }
  directoryStore.saveListings(30, [inn])
  replies = { 30: { location: [inn] } }
  const third = look()
  await vi.waitFor(() => expect(asked).toHaveLength(2))
  expect(third.el.textContent).toContain('The inn')
  replies = { 30: { location: places('Baker', 'Grocer') } }
  feature.restore?.()
  window.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(rows(third)).toEqual(['Baker', 'Grocer']))
  expect(third.el.textContent).not.toContain('The inn')
  // When all have closed, the service finds nothing.
  replies = { 30: { location: '' } }
  const fourth = look()
  await vi.waitFor(() => expect(fourth.el.textContent).toContain('No Listings Found'))
  vi.useRealTimers()
  state.directory_cacheResults = true
})

test('a listing offers its reviews, its booking and the tabs that it names', async () => {
  await openTestApp([page('1'), page('7', { label: 'Listing Booking' }), page('8', { label: 'Menu' })])
  const booked = (calls.showEventsWidget = vi.fn())
  const opened = vi.spyOn(tiers, 'showWidgetById').mockReturnValue(undefined)
  const column = (listing: DirectoryListing) => {
    const [item] = listingExtras.functionsOf(listing)
    return (item as { items?: { text: string; handler: () => void }[] }).items ?? []
  }
  const links = JSON.stringify([{ id: 8, label: 5 }, { id: 99 }, null, { id: '8', label: 'Eat in' }])
  const full = column({ location_events_tab_id: '7', location_function: links })
  expect(full.map(({ text }) => text)).toEqual(['Book Now', 'Menu', 'Eat in'])
  full.forEach(({ handler }) => handler())
  expect(booked).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ tab_id: '7' }))
  expect(opened.mock.calls).toEqual([['8'], ['8']])
  for (const location_function of ['', '{', 'null', '{}', '[]']) {
    expect(column({ location_function, location_events_tab_id: '99' })).toEqual([])
  }
  state.directoryReviewsEnabled = true
  expect(column({}).map(({ text }) => text)).toEqual(['Reviews'])
})

test('the stars stand where the page wants them, once, also after its content has changed', async () => {
  const app = await openTestApp([page('1')])
  const card = app.activeItem as Panel
  const viewed = vi.spyOn(Analytics, 'trackGEOListingItemView').mockReturnValue()
  const show = vi.spyOn(ReviewModule.prototype, 'show').mockResolvedValue()
  const place = () => {
    const element = document.createElement('div')
    element.className = 'ratingContainer'
    card.body.replaceChildren(element)
    return element
  }
  const first = place()
  const listing = { location_id: 1, location_name: 'Bell', location_rating: '45' }
  listingExtras.pageShown(listing, card)
  expect(first.children).toHaveLength(0)
  state.directoryReviewsEnabled = true
  listingExtras.pageShown(listing, card)
  listingExtras.pageShown(listing, card)
  expect(first.querySelectorAll('.rating')).toHaveLength(5)
  expect(viewed).toHaveBeenCalledTimes(3)
  const second = place()
  listingExtras.redrawStars()
  expect(second.querySelectorAll('.rating')).toHaveLength(5)
  second.click()
  expect(show).toHaveBeenCalledOnce()
})
