import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()
const app = 'wrenfold-shop'

const basket = ({ page }: Player) => page.getByRole('tab', { name: /^Basket/ })
const rows = ({ page }: Player) => page.locator('.shop_basket_row')
const tap = ({ page }: Player, name: string) => page.getByRole('button', { name, exact: true }).tap()
const message = async ({ page }: Player, text: string) => {
  await page.getByText(text).waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await page.getByText(text).waitFor({ state: 'hidden' })
}

async function fillBasket(player: Player): Promise<void> {
  await player.open('Shop', 'For the table', 'Linen', 'Lock-keeper’s Tea Towel')
  await player.page.getByLabel('Edge:').selectOption('Blue stitch (£1.50)')
  await tap(player, 'ADD TO BASKET')
  await basket(player).tap()
}

async function checkOut(player: Player, method: string): Promise<void> {
  await tap(player, 'Checkout')
  await player.page.getByText('Select A Payment Method').waitFor()
  await player.page.waitForTimeout(400)
  await player.page.locator(method).tap()
}

test('words find a mug, its colours have prices of their own, and it is paid by card', async () => {
  const player = await stage.player(app)
  const { page } = player
  await player.open('More', 'Search')
  await page.getByRole('searchbox').fill('little harrowby mug')
  await page.getByRole('searchbox').press('Enter')
  await page.locator('.shop_row').first().tap()
  await page.getByText('Colour: Rust').tap()
  await page.getByRole('heading', { name: 'Little Harrowby Mug, Rust' }).first().waitFor()
  await tap(player, 'ADD TO BASKET')
  await tap(player, 'ADD TO BASKET')
  await basket(player).tap()
  expect(await rows(player).count()).toBe(2)

  await tap(player, 'Edit')
  await page
    .getByRole('button', { name: /^Remove/ })
    .first()
    .tap()
  await tap(player, 'Done')
  expect(await page.getByRole('button', { name: /^Remove/ }).count()).toBe(0)
  await checkOut(player, '.card_method_selector')
  const gateway = page.frameLocator('iframe[title="Web page"]')
  await gateway.getByRole('link', { name: 'Pay' }).tap()
  await gateway.getByRole('link', { name: 'Back to the app' }).tap()
  await page.getByText('No Items Added To Basket').waitFor()
})

test('a basket is still there after PayPal was cancelled, and empty once it is paid', async () => {
  const player = await stage.player(app)
  await fillBasket(player)
  await checkOut(player, '.paypal_method_selector')
  await player.page.getByRole('link', { name: 'Cancel' }).waitFor()
  // Another window asks about the payment first. What is being paid is not in its basket, too.
  const other = await stage.player(app, { context: player.context })
  await expect
    .poll(async () => (await stage.services.requests('checkActionPaypalSuccess.php')).length)
    .toBe(1)
  expect(await other.page.evaluate('json_ProductAdded_forShopping.length')).toBe(0)
  await other.page.close()
  await player.page.getByRole('link', { name: 'Cancel' }).tap()
  await player.ready()
  await basket(player).tap()
  await player.page.getByText('Edge: Blue stitch, Initials: -').waitFor()
  expect(await basket(player).textContent()).toContain('1')

  await checkOut(player, '.paypal_method_selector')
  await player.page.getByRole('link', { name: 'Pay' }).tap()
  await player.ready()
  await message(player, 'Your order was successful')
  expect(await rows(player).count()).toBe(0)
})

test('an order that another window has found to be paid is confirmed in the tab that comes back from PayPal', async () => {
  const player = await stage.player(app)
  await fillBasket(player)
  await checkOut(player, '.paypal_method_selector')
  const pay = player.page.getByRole('link', { name: 'Pay' })
  // PayPal has the money; its way back takes longer.
  await player.page.request.get(new URL((await pay.getAttribute('href'))!, player.page.url()).href, {
    maxRedirects: 0,
  })
  const other = await stage.player(app, { context: player.context })
  await message(other, 'Your order was successful')
  await player.start()
  await player.ready()
  await message(player, 'Your order was successful')
  await player.page.reload()
  await player.ready()
  expect(await stage.services.requests('checkActionPaypalSuccess.php')).toHaveLength(2)
})

test('a product that sells out in between, and services out of reach, leave the basket as it is', async () => {
  const player = await stage.player(app)
  await fillBasket(player)
  await stage.services.answer({ path: 'stock.php', body: { W1002: '0' } })
  await tap(player, 'Checkout')
  await message(player, 'no longer in stock')
  await stage.services.restore('stock.php')
  await stage.services.answer({ path: 'add_action.php', drop: true })
  await tap(player, 'Checkout')
  await message(player, '[260]')
  expect(await rows(player).count()).toBe(1)
})

test('a basket in the More list is one page, however often it is opened', async () => {
  const names = ['shopDepts', 'shopOffers', 'shopSearch', 'shopBrands', 'shopBasket']
  const tabs = names.map((name, at) => ({ tab_id: String(at + 1), name, label: name }))
  const player = await stage.player(app, { tabs })
  await player.open('shopBasket')
  await player.back()
  await player.open('shopBasket')
  expect(await player.page.locator('.shop_basket').count()).toBe(1)
})

test('products come page by page, and one that can’t be had leads back', async () => {
  const player = await stage.player(app)
  const { page } = player
  await player.open('Shop', 'Larder')
  await tap(player, 'Load More...')
  await expect.poll(() => page.locator('.shop_row').count()).toBe(40)
  await tap(player, 'Sort')
  await tap(player, 'Name A-Z')
  expect(await page.locator('.shop_row_title').first().textContent()).toMatch(/^Blue Door/)
  await player.back()
  await player.offline()
  await page.getByText('Larder').tap()
  await message(player, 'Temporarily out of stock - please try later.')
  await page.getByText('For bakers').tap()
  await page.getByText('Tools').waitFor()
})
