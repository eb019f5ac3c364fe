import { beforeEach, expect, test, vi } from 'vitest'
import { state } from '../../core/state.ts'
import type { PlaceMap } from '../../maps/index.ts'
import { openPages } from '../../shell/page.ts'
import { openTestApp, page } from '../../shell/testApp.fixture.ts'
import { alerts } from '../../ui/alerts.ts'
import { openListing } from '../listingPage.ts'
import { directorySkin } from '../skin.ts'
import { directoryMap } from './directoryMap.ts'
import { cutHtml } from './htmlCut.ts'

beforeEach(() => openTestApp([page('1')]))

test.each<[source: string, length: number, cut: string]>([
  ['hello', 9, 'hello'],
  ['<b>hello world</b>', 5, '<b>hello...</b>'],
  ['<b>hi</b>', 5, '<b>hi</b>...'],
  ['hi<i', 3, 'hi'],
  ['<p class="a">one<br>two</p>', 5, '<p class="a">one<br>tw...</p>'],
  ['<ul><li>a</li><li>bcd</li></ul>', 2, '<ul><li>a</li><li>b...</li></ul>'],
])('%s cut to %i characters', (source, length, cut) => {
  expect(cutHtml(source, length, '...')).toBe(cut)
})

test('a marker opens its own listing, whose page then covers the map until that has gone', () => {
  vi.useFakeTimers()
  const listings = [{ location_id: 1 }, { location_id: 2, location_name: 'Bell', location_blob: 'Ring' }]
  const map = directoryMap.openAll('Pubs', listings, 12)
  const other = directoryMap.openAll('Inns', listings, 12)
  expect(map.destroyed).toBe(true)
  directoryMap.current = { location_function: '[{"id":1}]' }
  const detail = directoryMap.openListing(1)
  expect(detail?.title).toBe('Bell')
  expect(detail?.el.textContent).not.toContain('Page 1')
  expect(directoryMap.current).toMatchObject({ location_id: 2, perent_id: 12 })
  expect(openPages()).toEqual([other, detail])
  vi.runAllTimers()
  expect(openPages()).toEqual([detail])
})

test('a listing without a position has no map of its own', () => {
  const told = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const places = [
    ['', 1],
    [undefined, 1],
    ['north', 1],
    ['0', '0.000'],
  ] as const
  for (const [location_latitude, location_longitude] of places) {
    directoryMap.current = { location_latitude, location_longitude }
    expect(directoryMap.openCurrent()).toBeUndefined()
  }
  expect(told).toHaveBeenCalledTimes(4)
})

test('a map shows where the user is only if somebody knows', () => {
  const map = { fit: vi.fn(), addMarker: () => ({ openPopup: vi.fn() }) }
  const inn = { lat: 53.7, lon: -1.2 }
  const markers = [{ location_latitude: inn.lat, location_longitude: inn.lon }]
  for (const myPositionLatLng of [{ lat: 53.8, lon: -1.5 }, state.defaultLoc]) {
    directoryMap.createMap({ markers, myPositionLatLng }).config.onReady?.(map as unknown as PlaceMap)
  }
  expect(map.fit.mock.calls).toEqual([[[{ lat: 53.8, lon: -1.5 }, inn]], [[inn]]])
})

test('what is tapped on the page of a listing means that one, also after another has been open above it', () => {
  const open = (location_name: string) =>
    openListing(directorySkin(undefined), { listing: { location_name }, parentId: 1 })
  const bell = open('Bell')
  open('Crown').hide()
  bell.el.querySelector<HTMLElement>('.listing_page')?.click()
  expect(directoryMap.current).toEqual({ location_name: 'Bell' })
})
