import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()
const app = 'wrenfold-charts'

const tap = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().tap()
const field = ({ page }: Player) => page.getByPlaceholder('Type your questions here')
const figures = ({ page }: Player) => page.getByRole('table')

async function ask(player: Player, question: string): Promise<void> {
  await field(player).fill(question)
  await tap(player, 'Send')
}

async function message(player: Player, text: string): Promise<void> {
  await player.page.getByText(text).waitFor()
  await tap(player, 'OK')
}

test('each kind of chart has a picture with a name, and its figures in words', async () => {
  const player = await stage.player(app)
  const { page } = player
  await player.open('Ask')
  for (const [question, title, row] of [
    ['Visits for each day', 'Visits', /^\s*\d\d\s*\d+\s*$/],
    ['Orders so far', 'Orders', /^\s*\d\d\s*\d+\s*$/],
    ['How long do they stay?', 'Length of visits', /^\s*\d\d\s*\d+\s*$/],
    ['Where do they come from?', 'Sources', /Search\s*540/],
    ['Visits by country', 'Countries', /United Kingdom\s*812/],
  ] as const) {
    await ask(player, question)
    await page.getByText(question).waitFor()
    await tap(player, 'Show the chart')
    await expect.poll(() => player.title()).toBe(title)
    expect(await figures(player).getByRole('row').first().textContent()).toMatch(row)
    expect(
      await page.getByRole('img').filter({ visible: true }).last().getAttribute('aria-label'),
    ).toBeTruthy()
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(375)
    // What only screen readers read adds nothing to scroll to.
    const report = page.locator('.chart_report > .x-panel-body').last()
    if (title === 'Orders') expect(await report.evaluate((e) => e.scrollHeight - e.clientHeight)).toBe(0)
    if (title !== 'Countries') await player.back()
  }
  await page.locator('[data-country=FRA] path').first().dispatchEvent('click')
  await page.getByText('Visits: 71').waitFor()
  await player.open('Ideas')
  await player.open('Ask')
  await expect.poll(() => player.title()).toBe('Wrenfold Café')
  expect(await page.locator('.chart_exchange').count()).toBe(5)
})

test('the slices of a pie add up, turn under the finger, and go back to their places', async () => {
  const player = await stage.player(app)
  const { page } = player
  await player.open('Ask')
  await ask(player, 'Sources')
  await tap(player, 'Show the chart')
  const heading = page.getByRole('heading', { name: /Where visitors|Search|Newsletter/ })
  await heading.waitFor()
  await page.waitForTimeout(1500)
  const pie = page.getByRole('img', { name: 'Where visitors come from' })
  const { width, height } = (await pie.boundingBox()) ?? { width: 0, height: 0 }
  const slice = (x: number, y: number) => ({ position: { x: width / 2 + x, y: height / 2 + y } })
  await pie.tap(slice(50, 0))
  await expect.poll(() => heading.textContent()).toBe('Search: 540')
  await page.waitForTimeout(400)
  await pie.tap(slice(-30, 60))
  await expect.poll(() => heading.textContent()).toBe('Newsletter & Search: 750')

  await player.swipe(pie, 'up')
  await page.waitForTimeout(400)
  await pie.tap(slice(50, 0))
  await expect.poll(() => heading.textContent()).toBe('Social pages & Newsletter & Search: 934')
  await pie.click({ ...slice(50, 0), delay: 700 })
  await page.getByText('Month: Social pages').waitFor()
  await tap(player, 'Close')
  await page.waitForTimeout(400)
  await pie.dblclick(slice(50, 0))
  await message(player, 'Put the chart back')
  await expect.poll(() => heading.textContent()).toBe('Where visitors come from')
})

test('a suggestion waits in the field, for its own day', async () => {
  const player = await stage.player(app)
  const { page, services } = player
  await services.answer({
    path: 'getAlerts.php',
    body: {
      alerts: [
        { date: '2024-02-29', command: 'Orders & more' },
        { date: '0000-00-00', command: 'Orders so far' },
      ],
    },
  })
  await player.open('Ideas')
  await player.swipe(page.locator('.x-list-frame:visible'), 'down')
  await page.getByText('Orders & more').tap()
  expect(await field(player).inputValue()).toBe('Orders & more')
  await player.open('Ideas')
  await page.getByText('Orders so far').tap()
  await tap(player, 'Select Date')
  expect(await page.getByText('Feb 29, 2024').count()).toBe(2)
  await tap(player, 'Cancel')
  await tap(player, 'Send')
  await tap(player, 'Show the chart')
  await expect.poll(() => page.getByText('29/02/2024').count()).toBe(2)
  await player.phoneBack()
})

test('questions without an answer leave no trace; one that does not fit into the store is still shown', async () => {
  const player = await stage.player(app, { storage: 'full' })
  const { page, services } = player
  await player.open('Ask')
  await ask(player, 'What is the meaning of all this?')
  await message(player, 'blank response')
  expect(await field(player).inputValue()).toContain('meaning')
  await player.offline()
  await ask(player, 'Best day')
  await message(player, 'took too long')
  await player.online()
  for (const body of [{ chart_type: 'piechart' }, '<html>Back soon</html>']) {
    await services.answer({ path: 'getdata.php5', body })
    await ask(player, 'Best day')
    await message(player, 'blank response')
    expect(await field(player).inputValue()).toBe('Best day')
  }
  await services.restore('getdata.php5')
  expect(await page.locator('.chart_exchange').count()).toBe(0)

  await ask(player, 'Best day')
  await page.getByText('Saturday').waitFor()
  await tap(player, 'Good')
  await page.getByText('Thank you for your feedback.').waitFor()
  await tap(player, 'Clear')
  await page.getByText('No questions yet').waitFor()
})

test('users choose what their questions are about', async () => {
  const player = await stage.player(app)
  const { page } = player
  const chosen = page
    .locator('.x-list-row:visible')
    .filter({ has: page.getByRole('img', { name: 'Chosen' }) })
  await page.getByRole('tab', { name: 'Sites' }).tap()
  await player.logIn()
  await expect.poll(() => chosen.textContent()).toContain('wrenfold.example')
  await page.getByText('Suppers by the Water').tap()
  await player.open('Ideas')
  await player.open('Sites')
  expect(await chosen.textContent()).toContain('wrenfold.example')

  await page.getByText('Suppers by the Water').tap()
  await tap(player, 'Update')
  await player.page.reload()
  await player.ready()
  await player.open('Sites')
  await expect.poll(() => chosen.textContent()).toContain('Suppers by the Water')
})
