import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

test('a place is found by its category, kept, and read without a connection', async () => {
  const player = await stage.player('wrenfold-directory')
  const { page } = player
  const rows = page.locator('.listing_list .x-list-row:visible')
  await player.open('Valley guide')
  await page.getByRole('button', { name: 'Eat and drink' }).tap()
  await player.open('Valley guide')
  await page.getByRole('button', { name: 'Walks' }).tap()
  await expect.poll(() => rows.count()).toBe(10)
  await page.getByRole('button', { name: 'Load More...' }).tap()
  await expect.poll(() => rows.count()).toBe(20)
  await page.getByText('The Red Mill Walk', { exact: true }).tap()
  await page.getByRole('button', { name: 'Add to favourites' }).tap()
  await page.getByText('Added to Favourites').waitFor({ state: 'attached' })

  await player.offline()
  await page.reload()
  await player.ready()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  await page.getByRole('tab', { name: 'Saved 1' }).tap()
  await rows.tap()
  await page.getByText('Dogs are welcome.').waitFor()
  await page.getByRole('button', { name: 'Delete' }).tap()
  await page.getByText('Total favourites:0').waitFor({ state: 'attached' })
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  await page.getByText('No Favourites Saved').waitFor()
})

test('in the text of a place, links open beside the player and words in tables stay whole', async () => {
  const cells = ['A long text beside short words. '.repeat(9), ...Array<string>(6).fill('Wednesday')]
  const place = {
    location_id: '1',
    location_name: 'The Mill',
    location_blob: `<table><tr><td>${cells.join('<td>')}</table><a href="http://mill.test/">More</a>`,
  }
  await stage.services.answer({ path: 'getDirectory_new.php', body: { location: [place] } })
  const player = await stage.player('wrenfold-directory', { phone: 'Android' })
  const { page } = player
  await player.open('Valley guide')
  await page.getByRole('button', { name: 'Walks' }).tap()

  const lastWord = page.getByRole('cell', { name: 'Wednesday' }).last()
  const lines = await lastWord.evaluate((cell) => {
    const words = document.createRange()
    words.selectNodeContents(cell)
    return words.getClientRects().length
  })
  expect(lines).toBe(1)
  const isReachable = (cell: Element) => {
    cell.closest('.x-scroller')?.scrollTo(9999, 0)
    return cell.getBoundingClientRect().right <= innerWidth
  }
  await expect.poll(() => lastWord.evaluate(isReachable)).toBe(true)

  await page.getByRole('link', { name: 'More' }).tap()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  const pages = () => page.evaluate(() => fakePhone!.calls.filter(([name]) => name.endsWith('showWebPage')))
  await expect
    .poll(pages)
    .toMatchObject([['childBrowser.showWebPage', 'http://mill.test/', { mode: '_external' }]])
})

test('the website of a place hears nothing of the user', async () => {
  const tab_blob = [{ id: '40', name: 'Walks', type: 'standard' }]
  const player = await stage.player('wrenfold-directory', {
    tabs: [{ tab_id: '1', name: 'directory', label: 'Guide', internal_template: '1', tab_blob }],
    phone: 'Android',
    stored: { user_email: 'ann@wrenfold.example' },
  })
  const { page } = player
  await player.open('Guide')
  await page.getByRole('button', { name: 'Walks' }).tap()
  await page.locator('.listing_list .x-list-row:visible').first().tap()
  await page.getByRole('link', { name: 'places.example' }).tap()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  await player.phoneCalled('childBrowser.showWebPage')
  const calls = await page.evaluate(() => fakePhone!.calls)
  expect(calls).toContainEqual([
    'childBrowser.showWebPage',
    'https://places.example/',
    expect.objectContaining({ headers: {} }),
  ])
})

test('a head leads into its categories, and another tab closes what is open over it', async () => {
  const player = await stage.player('wrenfold-directory', {
    tabs: [
      {
        tab_id: '1',
        name: 'directoryHead',
        label: 'Villages',
        tab_blob: [
          { id: 100, name: 'Harrowby' },
          { id: 62, name: 'Office' },
        ],
      },
      { tab_id: '2', name: 'directoryFavourites', label: 'Saved' },
    ],
  })
  const { page } = player
  await player.open('Villages')
  const row = page.getByText('Shops', { exact: true })
  await row.tap()
  await page.locator('.listing_list .x-list-row').first().tap()
  await page.getByText('Dogs are welcome.').waitFor()
  await player.open('Saved')
  await page.getByText('No Favourites Saved').waitFor()
  await player.open('Villages')
  await row.waitFor()
  // What it holds are no categories.
  await page.getByRole('button', { name: 'Office' }).tap()
  await row.waitFor({ state: 'detached' })
})

test('of two tabs of one kind, each shows what its own category holds', async () => {
  const names = { 10: 'Pubs', 20: 'Camp sites' }
  const ids = Object.keys(names)
  const grids = ids.map((id) => ({
    tab_id: id,
    name: 'directory',
    label: `Guide ${id}`,
    directory_featured_categoryId: id,
    tab_blob: ['standard', 'rotating'].map((type) => ({ id, name: 'All', type })),
  }))
  const heads = ids.map((id) => ({
    tab_id: `1${id}`,
    name: 'directoryHead',
    label: `Head ${id}`,
    tab_blob: [{ id, name: 'All' }],
  }))
  const player = await stage.player('wrenfold-directory', { tabs: [...grids, ...heads] })
  for (const [id, name] of Object.entries(names)) {
    await player.open(`Guide ${id}`)
    await player.page.getByRole('button', { name }).waitFor()
    await player.open(`Head ${id}`)
    await player.page.locator('.x-list-row:visible', { hasText: name }).waitFor()
  }
})

test('a place of the business is on a map, with the way to it', async () => {
  const player = await stage.player('wrenfold-directory')
  const { page } = player
  await player.open('How to find us')
  await page.locator('.leaflet-marker-icon[src$="marker.png"]').tap()
  await page.getByText('Valley Guide Office').waitFor()
  await page.getByRole('button', { name: 'Directions' }).tap()
  const way = await page.getByRole('alertdialog').locator('a').getAttribute('href')
  expect(way).toContain('/maps?saddr=53.96,-1.08&daddr=53.9632,-1.0843#bmb=1')
})
