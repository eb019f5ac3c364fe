import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

/** Opens a list as features do. */
async function openList(page: Page, title: string, options: object): Promise<void> {
  await page.waitForFunction(() => 'createViewDataPanel' in globalThis)
  await page.evaluate(
    ([title, options]) => {
      const player = globalThis as unknown as { createViewDataPanel(title: string, options: object): void }
      player.createViewDataPanel(title, options)
    },
    [title, options] as const,
  )
  await page.getByRole('region', { name: title }).waitFor()
}

test('a long list grows as the user scrolls down, and is searched', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  const data = Array.from({ length: 95 }, (_, position) => ({ name: `Cheese ${position + 1}` }))
  await openList(page, 'Cheese', {
    editMode: 'list',
    dataObject: { data },
    template: '{name}',
    paging: true,
    search: 'name',
  })
  const rows = page.getByRole('region', { name: 'Cheese' }).locator('.x-list-row')
  expect(await rows.count()).toBe(20)
  for (const count of [50, 80, 95]) {
    await rows.last().scrollIntoViewIfNeeded()
    await expect.poll(() => rows.count()).toBe(count)
  }
  await rows.last().scrollIntoViewIfNeeded()
  await expect.poll(() => page.getByText('Loading more').count()).toBe(0)

  const search = page.getByRole('textbox', { name: 'Search' })
  await search.fill('9 cheese')
  await expect.poll(() => rows.count()).toBe(15)
  expect(await rows.first().innerText()).toBe('Cheese 9')
  expect(await rows.first().isVisible()).toBe(true)
  await page.getByRole('button', { name: 'cancel' }).tap()
  await expect.poll(() => rows.first().innerText()).toBe('Cheese 1')
  expect(await search.inputValue()).toBe('')

  // Once more in a list that has not just been scrolled: the other rows can still be reached.
  await search.fill('9 cheese')
  await expect.poll(() => rows.count()).toBe(15)
  await page.getByRole('button', { name: 'cancel' }).tap()
  await expect.poll(() => rows.count()).toBeGreaterThan(15)
  await player.phoneBack()
})

test('five thousand records on the phone are listed, searched and edited', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  await page.evaluate(() => {
    const ids = Array.from({ length: 5000 }, (_, position) => position + 1)
    for (const id of ids) {
      localStorage.setItem(`dataStore_Bakes-${id}`, JSON.stringify({ id, item: { what: `Loaf ${id}` } }))
    }
    localStorage.setItem('dataStore_Bakes', ids.join(','))
  })
  await openList(page, 'Bakes', { search: 'item.what' })
  const list = page.getByRole('region', { name: 'Bakes' })
  await page.getByRole('textbox', { name: 'Search' }).fill('4321')
  await expect.poll(() => list.locator('.x-list-row').count()).toBe(1)
  await list.getByText('Loaf 4321').tap()
  await page.getByLabel('What').fill('Rye 4321')
  await player.back()
  await list.getByText('Rye 4321').waitFor()
  const stored = await page.evaluate(() => localStorage.getItem('dataStore_Bakes-4321'))
  expect(JSON.parse(stored ?? '')).toMatchObject({ item: { what: 'Rye 4321' } })
})

test('a long list comes back to the row that was opened', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  const data = Array.from({ length: 300 }, (_, position) => ({
    item: { what: `Loaf ${position}`, notes: 'with seeds '.repeat(position % 20) },
  }))
  await openList(page, 'Bakes', { dataObject: { data }, template: '<b>{item.what}</b> {item.notes}' })
  const row = page.getByText('Loaf 250', { exact: true })
  await expect
    .poll(async () => {
      await page.locator('.x-list-row:visible').last().scrollIntoViewIfNeeded()
      return row.count()
    })
    .toBe(1)
  // At the edge of the screen, the tap itself would move the list.
  await row.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  await page.waitForTimeout(300)
  const before = await row.boundingBox()
  await row.tap()
  await page.getByLabel('What').waitFor()
  await player.back()
  await page.waitForTimeout(1000)
  const after = await row.boundingBox()
  expect(Math.abs((after?.y ?? 0) - (before?.y ?? 0))).toBeLessThan(5)
})

test('the rows of a service are asked for when somebody looks, again after a failure, and at a pull', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  expect(await stage.services.requests('suppliers.php')).toHaveLength(0)
  await player.offline()
  await player.open('Suppliers')
  await page.getByText('[200]').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await player.online()
  await page.getByRole('button', { name: 'Try Again' }).tap()
  await page.getByText('Harrowby Mill').waitFor()

  await stage.services.answer({ path: 'suppliers.php', body: [{ name: 'New Mill' }] })
  await player.swipe(page.locator('.viewdata_panel:visible .x-panel-body'), 'down')
  await page.getByText('New Mill').waitFor()
  await player.open('Home')
  await player.open('Suppliers')
  expect(await page.getByText('New Mill').isVisible()).toBe(true)
})

test('the summary shows what has been added since the last look', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  await player.open('Baking Log')
  await player.open('Bakes')
  await page.getByRole('button', { name: 'Add' }).tap()
  await page.getByLabel('What').fill('Rye')
  await player.back()
  await player.open('Baking Log')
  await page.getByRole('heading', { name: 'Rye' }).waitFor()
})
