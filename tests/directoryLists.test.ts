import { expect, test } from 'vitest'
import { setStage } from './harness.ts'
import { agents } from './player.ts'

const stage = setStage()

const listTab = (tab_id: string, label: string, id: string) => ({
  tab_id,
  name: 'directoryList',
  label,
  reviews: '1',
  tab_blob: [{ id, name: label, type: 'standard' }],
})

test('what a search finds is seen on the map, and kept as a favourite from there', async () => {
  const player = await stage.player('wrenfold-directory', { userAgent: agents.Android })
  const { page } = player
  await player.open('Search')
  await page.getByLabel('What are you looking for?').fill('mill inn')
  await page.getByRole('button', { name: 'Search', exact: true }).tap()
  await page.getByRole('button', { name: 'Map' }).tap()
  const marks = page.locator('.leaflet-marker-icon[src*="marker.png"]')
  await expect.poll(() => marks.count()).toBe(10)
  await page.getByRole('button', { name: 'Show info' }).tap()
  await expect.poll(() => player.title()).toMatch(/Mill Inn$/)
  const name = (await player.title()) ?? ''
  await page.getByRole('button', { name: 'Add to favourites' }).tap()
  await page.getByText('Added to Favourites').waitFor({ state: 'attached' })
  // The map has gone behind the page.
  await page.locator('.map_view').waitFor({ state: 'detached' })
  await player.phoneBack()
  await expect.poll(() => player.title()).toBe('Search result')
  await page.locator('.x-list-row:visible').first().tap()
  // The page before may still be on its way out.
  await player.swipe(page.locator('.listing_page:visible').last(), 'down')
  const asked = async () => (await stage.services.requests('getDirectory_new.php')).at(-1)?.query
  await expect
    .poll(asked)
    .toMatchObject({ udid: 'null', directory_id: expect.stringMatching(/^searchResult_/) as string })
  await page.getByRole('tab', { name: 'Saved 1' }).tap()
  await page.locator('.x-list-row:visible', { hasText: name }).waitFor()
})

test('tabs with a single category open what that holds, and a listing is reviewed', async () => {
  const tabs = [listTab('1', 'Walks', '40'), listTab('2', 'Office', '62')]
  const player = await stage.player({ tabs })
  const { page } = player
  const map = page.getByRole('button', { name: 'Map' })
  await player.open('Walks')
  await expect.poll(() => page.locator('.x-list-row:visible').count()).toBe(10)
  expect(await map.isVisible()).toBe(true)
  await player.open('Office')
  await page.getByRole('heading', { name: 'Tourist Office' }).last().waitFor()
  expect(await map.isVisible()).toBe(false)

  await page.locator('.ratingContainer:visible').tap()
  await page.getByRole('button', { name: 'Write a review' }).tap()
  await page.getByLabel('Your name').fill('Bill')
  await page.getByLabel('Review', { exact: true }).fill('They lent me an umbrella.')
  await page.getByRole('button', { name: 'Submit' }).tap()
  // The list loads anew below the box, which keeps its shade.
  await page.getByText('They lent me an umbrella.').waitFor()
  expect(await page.locator('.x-mask').isVisible()).toBe(true)
  await page.getByRole('button', { name: 'OK' }).tap()
  const sent = (await stage.services.requests('review/review.php')).find(({ form }) => form.a === 'add')
  expect(sent?.form.review).toMatchObject({ name: 'Bill', rating: '' })
  await player.open('Walks')
  expect(await map.isVisible()).toBe(true)
})

test('a pull on a place shows that place, as it is kept then, until the service has it no more', async () => {
  const tabs = [listTab('1', 'Office', '62'), { tab_id: '2', name: 'directoryFavourites', label: 'Saved' }]
  const player = await stage.player({ tabs })
  const { page } = player
  await player.open('Office')
  await page.getByRole('heading', { name: 'Tourist Office' }).waitFor()
  const found = ['A nearer one', 'It has moved'].map((text, at) => ({
    location_id: 2 - at,
    location_name: 'Tourist Office',
    location_address: text,
    location_blob: `<p>${text}</p>`,
  }))
  await stage.services.answer({ path: 'getDirectory_new.php', body: { location: found } })
  await player.swipe(page.locator('.listing_page:visible'), 'down')
  await page.getByText('It has moved').waitFor()
  await page.getByRole('button', { name: 'Add to favourites' }).tap()
  await page.getByRole('tab', { name: 'Saved 1' }).tap()
  await page.locator('.x-list-row:visible', { hasText: 'It has moved' }).tap()
  const newest = { ...found[1], location_address: 'It is back', location_blob: '<p>Closed</p>' }
  await stage.services.answer({ path: 'getDirectory_new.php', body: { location: [newest] } })
  await player.swipe(page.locator('.listing_page:visible').last(), 'down')
  await page.getByText('Closed').waitFor()
  await player.back()
  await page.locator('.x-list-row:visible', { hasText: 'It is back' }).waitFor()
  await stage.services.answer({ path: 'getDirectory_new.php', body: { location: [] } })
  await player.swipe(page.locator('.x-scroller:visible').last(), 'down')
  await page.getByText('No Favourites Saved').waitFor()
  await page.getByRole('tab', { name: 'Saved', exact: true }).waitFor()
})

test('a page that a pull turns into that of another place has its name', async () => {
  const place = (location_id: string, location_name: string) => ({
    path: 'getDirectory_new.php',
    body: { location: [{ location_id, location_name, location_blob: `At the ${location_name}` }] },
  })
  const tab_blob = [{ id: '62', name: 'Place of the week', type: 'standard' }]
  const player = await stage.player({ tabs: [{ tab_id: '1', name: 'directory', label: 'Guide', tab_blob }] })
  const { page } = player
  await player.open('Guide')
  await stage.services.answer(place('1', 'Bell'))
  await page.getByRole('button', { name: 'Place of the week' }).tap()
  await page.getByText('At the Bell').waitFor()
  await stage.services.answer(place('2', 'Crown'))
  await player.swipe(page.locator('.listing_page:visible'), 'down')
  await page.getByText('At the Crown').waitFor()
  expect(await player.title()).toBe('Crown')
})

test('how far away places are is put right when the phone says where it is, below what is open', async () => {
  const player = await stage.player({
    tabs: [listTab('1', 'Walks', '40'), listTab('2', 'Office', '62')],
    before: () => {
      // The user leaves the phone's question until later.
      navigator.geolocation.getCurrentPosition = (found) =>
        addEventListener('allow', () => found({ coords: { latitude: 53.96, longitude: -1.08 } } as never))
    },
  })
  const { page } = player
  await player.open('Walks')
  const ranges = page.locator('.listing_list .range')
  await expect.poll(() => ranges.first().textContent()).toMatch(/^185/)
  await page.getByRole('button', { name: 'Load More...' }).tap()
  await expect.poll(() => ranges.count()).toBe(20)
  await page.locator('.x-list-row:visible').first().tap()
  await page.getByText('Dogs are welcome.').waitFor()
  await page.evaluate(() => dispatchEvent(new Event('allow')))
  await expect.poll(() => ranges.first().textContent()).toMatch(/^0\./)
  expect(await ranges.count()).toBe(20)
  await page.getByText('Dogs are welcome.').waitFor()
})

test('thousands of places stand on the map as crowds that part when they are tapped', async () => {
  const { page } = await stage.player('wrenfold-directory')
  await page.evaluate(() => {
    const places = Array.from({ length: 3000 }, (_, at) => ({
      location_latitude: 53.96 + (at % 50) / 1000,
      location_longitude: -1.08 + Math.floor(at / 50) / 1000,
    }))
    const player = globalThis as unknown as {
      currentPosForDirectory: object
      CreateDirectoryPanelMap(title: string, listings: object[], parentId: number): void
    }
    player.currentPosForDirectory = { lat: 53.97, lon: -1.23 }
    player.CreateDirectoryPanelMap('Places', places, 1)
  })
  const crowds = page.locator('.map_crowd')
  await crowds.first().waitFor()
  // The user is at the edge of the map, and the popup there in sight all the same.
  const popup = page.locator('.leaflet-popup')
  await expect.poll(async () => (await popup.boundingBox())?.x).toBeGreaterThanOrEqual(0)
  const sizes = async () => (await crowds.allInnerTexts()).map(Number)
  const single = await page.locator('.leaflet-marker-icon[src$="marker.png"]').count()
  const first = await sizes()
  expect(first.reduce((sum, size) => sum + size, single)).toBe(3000)
  await crowds.nth(Math.floor(first.length / 2)).tap()
  await expect.poll(async () => Math.max(...(await sizes()))).toBeLessThan(Math.max(...first) / 2)
})
