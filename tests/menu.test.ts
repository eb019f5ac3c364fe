import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { agents, setStage } from './harness.ts'

const stage = setStage()

/** Taps a row, a button or a word of the page in front. */
async function tap(page: Page, ...names: string[]): Promise<void> {
  for (const name of names) {
    await page.getByText(name, { exact: true }).filter({ visible: true }).last().tap()
    // Pages slide in, and rows take no second tap for a moment.
    await page.waitForTimeout(900)
  }
}

/** What the cart holds, as it is stored. */
async function order(page: Page): Promise<{ name: string; ordered_price: string }[]> {
  const key = 'app_wrenfold-ordering_takeaway_OrderCreated'
  const text = await page.evaluate((name) => localStorage.getItem(name), key)
  return (JSON.parse(text ?? '[]') as { name: string; ordered_price: string }[]).map(
    ({ name, ordered_price }) => ({ name, ordered_price }),
  )
}

test('a dish is ordered with its options, as often as wanted', async () => {
  const player = await stage.player('wrenfold-ordering', { userAgent: agents.Android })
  const { page } = player
  await player.open('Menu')
  await tap(page, 'Lunch', 'Sandwiches')
  // The add button of a dish with options leads to them.
  await page.getByRole('button', { name: 'Add Smoked trout' }).tap()
  await page.waitForTimeout(900)
  await tap(page, 'Add To Order')
  await page.getByText('Options Required').waitFor()
  expect(await order(page)).toEqual([])
  await tap(page, 'OK', 'Your Bread', 'Gluten-free')
  await page.getByText('Done ( +£0.70 )').tap()
  await tap(page, 'Two Sides', 'Slaw', 'Green salad')
  // The third one is refused.
  await tap(page, 'Roast potatoes', 'OK')
  await player.phoneBack()
  await page.getByRole('button', { name: 'One more' }).tap()
  expect(await page.locator('.item_info_price').innerText()).toBe('£12.60')
  await tap(page, 'Add To Order')
  const trout = { name: 'Smoked trout', ordered_price: '12.60' }
  expect(await order(page)).toEqual([trout, trout])

  await player.back()
  await page.locator('#menu_added_mark_8').waitFor()
  await player.open('Menu')
  await tap(page, 'Breakfast')
  await page.getByRole('button', { name: 'Add Toast and jam' }).tap()
  expect(await order(page)).toEqual([trout, trout, { name: 'Toast and jam', ordered_price: '3.40' }])
})

test('two option lists of one name both count, and a dish that only they give a price needs one', async () => {
  const items = [
    { name: 'Chips', price: '1' },
    { name: 'Salad', price: '2' },
  ]
  const side = { label: 'Choose a side', items }
  const menuitems = [{ id: 1, name: 'Sides', price: '', category: 'Lunch', options: [side, side] }]
  await stage.services.answer({ path: 'getMenu-v3.php', body: { menuitems } })
  const player = await stage.player('wrenfold-ordering')
  const { page } = player
  await player.open('Menu')
  await tap(page, 'Sides', 'Add To Order', 'OK')
  expect(await order(page)).toEqual([])
  const [first, second] = await page.getByLabel('Choose a side').all()
  await first?.selectOption('Salad (£2.00)')
  await second?.selectOption('Chips (£1.00)')
  await first?.selectOption('Chips (£1.00)')
  await tap(page, 'Add To Order')
  expect(await order(page)).toEqual([{ name: 'Sides', ordered_price: '2.00' }])
})

test('each location has its own menu; an order for another one does not come back', async () => {
  const player = await stage.player('wrenfold-ordering')
  const { page } = player
  const rows = page.locator('.menu_product_item:visible')
  await player.open('Menu')
  await tap(page, 'Cold Drinks')
  expect(await rows.count()).toBe(2)
  await page.getByRole('button', { name: 'Add Apple juice' }).tap()
  await player.back()

  const location = page.getByLabel('Select Menu :')
  await location.selectOption('Market Hall')
  await tap(page, 'Cancel')
  expect(await location.inputValue()).toBe('Towpath Row')
  expect(await order(page)).toHaveLength(1)
  await location.selectOption('Market Hall')
  await tap(page, 'OK')
  await tap(page, 'Cold Drinks')
  expect(await rows.count()).toBe(3)

  await page.reload()
  await player.ready()
  await player.open('Menu')
  expect(await location.inputValue()).toBe('Market Hall')
  expect(await page.evaluate(() => (globalThis as unknown as { json_AddedItem: [] }).json_AddedItem)).toEqual(
    [],
  )
})

test.each([
  ['one menu for all', [['1', '2']]],
  ['a menu for each', [['1'], ['2']]],
  ['a menu for each town', [['1', '2'], ['3']]],
])('a link leads to the dishes of a branch: %s', async (_, menus) => {
  const menuitems = ['1', '2'].map((id) => ({ id, name: `Pie ${id}`, price: '5', location_id: id }))
  await stage.services.answer({ path: 'getMenu-v3.php', body: { menuitems } })
  const tabs = menus.map((ids, at) => ({
    tab_id: String(at + 1),
    name: 'menu',
    label: `Menu ${at + 1}`,
    locations: ids.map((location_id) => ({ location_id, location_name: `Branch ${location_id}` })),
  }))
  const { page } = await stage.player('wrenfold-ordering', { tabs })
  await page.evaluate("contentActions.do({ type: 'openMenuWithLocation', location_id: 2 })")
  await page.getByText('Pie 2').filter({ visible: true }).waitFor()
  expect(await page.getByText('Pie 1').filter({ visible: true }).count()).toBe(0)
})

test('an order begun for one location is for that one after a restart, whichever the owner prefers', async () => {
  const player = await stage.player('wrenfold-ordering', { about: { default_location: '2' } })
  const { page } = player
  const location = page.getByLabel('Select Menu :')
  await player.open('Menu')
  expect(await location.inputValue()).toBe('Market Hall')
  await location.selectOption('Towpath Row')
  await tap(page, 'Cold Drinks')
  await page.getByRole('button', { name: 'Add Apple juice' }).tap()
  await page.reload()
  await player.ready()
  await player.open('Menu')
  expect(await location.inputValue()).toBe('Towpath Row')
  const stored = (name: string) => page.evaluate(`vl.storage.local.getItem('takeaway_${name}')`)
  expect(await Promise.all(['location', 'locationID', 'paypal_locationID'].map(stored))).toEqual([
    'Towpath Row',
    '1',
    null,
  ])
  expect(await order(page)).toHaveLength(1)
})

test('the menu stays when it can not be fetched anew, and changes when it can', async () => {
  const player = await stage.player('wrenfold-ordering')
  const { page } = player
  await player.open('Menu')
  const rows = page.locator('.menu_category:visible')
  const list = page.locator('.menu_page_panel .x-list-frame')
  await player.offline()
  await player.swipe(list, 'down')
  await expect.poll(async () => (await stage.services.requests('getMenu-v3.php')).length).toBeGreaterThan(1)
  await page.waitForTimeout(500)
  expect(await rows.count()).toBe(5)
  await player.online()
  const dishes = Array.from({ length: 11 }, (_, id) => ({ id, name: 'Ice', category: 'Ices', price: '2' }))
  await stage.services.answer({ path: 'getMenu-v3.php', body: { menuitems: dishes } })
  await player.swipe(list, 'down')
  await page.getByText('Ices').waitFor()
  expect(await rows.count()).toBe(1)
})

test('at a table guests order, and only staff let the order and the next guests through', async () => {
  const player = await stage.player('wrenfold-ordering', { about: { takeaway_mode: 1 } })
  const { page } = player
  const password = async (text: string) => {
    await page.getByPlaceholder('Input your password').fill(text)
    await tap(page, 'OK')
  }
  await password('')
  await tap(page, 'OK')
  await password('copperkettle')
  await page.getByLabel('Table No.').fill('12')
  await tap(page, 'Save')

  await player.open('Menu')
  await tap(page, 'Cakes')
  await page.getByRole('button', { name: 'Add Cheese scone' }).tap()
  await page.getByRole('tab', { name: /^Order/ }).tap()
  await tap(page, 'Checkout', 'Yes')
  await password('copperkettle')

  // The server fails when staff confirm: the question comes again.
  await stage.services.answer({ path: 'staff.php', status: 500, times: 1 })
  await tap(page, 'Yes', 'OK')
  expect(await order(page)).toHaveLength(1)
  await tap(page, 'Yes')
  await page.getByText('Order Validated').waitFor()
  expect(await order(page)).toEqual([])
  const [sent, ...others] = await stage.services.requests('sendOrder.php')
  expect(others).toEqual([])
  expect(sent?.form.status).toBe('3')
  expect(JSON.parse(String(sent?.form.order))).toMatchObject({ internal_info: { table: '12' } })
  await tap(page, 'OK')
  await page.getByText('Application Locked').waitFor()
})
