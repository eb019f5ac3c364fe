import { beforeEach, expect, it, vi } from 'vitest'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Carousel } from '../screen/carousel.ts'
import { Panel } from '../screen/index.ts'
import { home } from './home.ts'
import { completeCarousel } from './homeContent.ts'
import { turnPages } from './pageTurner.ts'

beforeEach(() => {
  document.body.replaceChildren()
  // Movements end at once.
  Object.assign(Element.prototype, { animate: undefined })
})

it.each([
  ['bounce', 3, [1, 2, 1, 0, 1, 2]],
  ['any other word', 3, [1, 2, 1, 0, 1, 2]],
  ['reset', 3, [1, 2, 0, 1, 2, 0]],
  ['stop', 3, [1, 2, 2, 2, 2, 2]],
  ['bounce', 1, [0, 0, 0]],
  ['reset', 1, [0, 0, 0]],
])('turns pages by itself and at the end does as told: %s, %i pages', (atEnd, count, expected) => {
  vi.useFakeTimers()
  const carousel = new Carousel({ items: Array.from({ length: count }, () => ({})) }).show()
  turnPages(carousel, 1000, atEnd)
  const seen = expected.map(() => {
    vi.advanceTimersByTime(1000)
    return carousel.getActiveIndex()
  })
  expect(seen).toEqual(expected)
  carousel.destroy()
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})

it('leaves the pages to the finger on them, and goes on a full interval later', () => {
  vi.useFakeTimers()
  const carousel = new Carousel({ items: [{}, {}, {}] }).show()
  turnPages(carousel, 1000, 'stop')
  vi.advanceTimersByTime(900)
  carousel.fire('dragstart')
  vi.advanceTimersByTime(5000)
  expect(carousel.getActiveIndex()).toBe(0)
  carousel.fire('dragend')
  vi.advanceTimersByTime(999)
  expect(carousel.getActiveIndex()).toBe(0)
  vi.advanceTimersByTime(1)
  expect(carousel.getActiveIndex()).toBe(1)
  vi.useRealTimers()
})

it.each([0, '0', null])('leaves all turning to the user where the tab gives the time as %j', (time) => {
  vi.useFakeTimers()
  const carouselItems = ['a.jpg', 'b.jpg'].map((backgroundImage) => ({ backgroundImage }))
  const homeCarousel = { carouselItems, pageTurnIntervalMs: time as number | null, pageTurnLoop: 'stop' }
  const data = completeCarousel(homeCarousel, undefined)
  const carousel = new home.HomeWidget('Home').pictures(data).show()
  vi.advanceTimersByTime(10_000)
  expect(carousel.getActiveIndex()).toBe(0)
  carousel.destroy()
  vi.useRealTimers()
})

/** The card of a home tab, as it stands on the page. */
function show(tab: Partial<Tab>): HTMLElement {
  const tabData: Tab = { tab_id: '1', tab_parent_id: '0', name: 'index', label: 'Home', ...tab }
  const card = home.open('Home', { tabData, isMainTab: true })
  state.mainApp = undefined
  new Panel({ layout: 'card', items: [card] }).show()
  return card.el
}

it.each([
  [{ gallery_images: '["http://a.example/1.jpg","http://a.example/2.jpg"]' }, 'http://a.example/1.jpg'],
  [{ gallery_images: '[]' }, undefined],
  [{ tab_blob_data: [] }, undefined],
  [
    { tab_blob_data: { homeCarousel: { carouselItems: null }, newsTicker: { newsRecords: null } } },
    undefined,
  ],
  [
    {
      tab_blob_data: { homeCarousel: { carouselItems: [{ backgroundImage: 'b.jpg' }] } },
      gallery_images: '"http://a.example/1.jpg"',
    },
    'b.jpg',
  ],
])('shows the pictures that a tab names, if any: %j', (tab, expected) => {
  const card = show({ tab_blob: '<a class="home_tile">Menu</a>', ...tab })
  expect(card.querySelector('.home_tile')?.textContent).toBe('Menu')
  expect(card.querySelector('.home-carousel img')?.getAttribute('src')).toBe(expected)
  expect(card.querySelector('.home_news_ticker')).toBeNull()
})

it.each([
  [{ bg: '#ff0000' }, { 'background-color': '#ff0000', 'background-image': 'none' }],
  [{ bg: 'false' }, {}],
  [
    { bg: 'a.jpg', bg_size: 'fixed' },
    { 'background-image': 'url("a.jpg")', 'background-size': '100% auto' },
  ],
  [{ bg_size: 'fixed_bottom' }, { 'background-size': '100% auto', 'background-position': 'center bottom' }],
  [{ bg_size: 'content' }, { 'background-size': 'cover', 'background-position': 'center bottom' }],
])('lays the background behind everything: %j', (tab, expected) => {
  const { style } = show(tab)
  const names = ['background-color', 'background-image', 'background-size', 'background-position']
  const found = names.map((name) => [name, style.getPropertyValue(name)]).filter(([, value]) => value)
  expect(Object.fromEntries(found)).toEqual(expected)
})
