import { setTimeout as wait } from 'node:timers/promises'
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

const button = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last()

/** Two taps of one impatient finger. The page hears that they were so far apart, however busy the machine is. */
async function tapTwice({ page, context }: Player, target: Locator, pause: number): Promise<void> {
  await target.scrollIntoViewIfNeeded()
  // What has just opened is looked at first.
  await wait(700)
  const box = await target.boundingBox()
  if (!box) throw new Error('There is nothing to tap')
  const client = await context.newCDPSession(page)
  const point = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  const first = Date.now()
  for (const at of [first, first + pause]) {
    await wait(at - Date.now())
    const touch = (type: 'touchStart' | 'touchEnd', touchPoints: (typeof point)[], time: number) =>
      client.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: time / 1000 })
    await touch('touchStart', [point], at)
    await touch('touchEnd', [], at + 30)
  }
  await client.detach()
  await wait(800)
}

const logIn = `vl.login.userSession.doLogin({ username: 'ann@wrenfold.example', password: 'teacake' })`

const twoMachines = {
  cycleNo: 3,
  weight: 70,
  sessions: [
    {
      title: 'Morning',
      sessionNo: 1,
      exercises: ['Row', 'Bike'].map((title) => ({
        exerciseID: title,
        title,
        sets: [],
        time_target: 60,
        MET: 8,
      })),
    },
  ],
}

test.each([60, 200, 400])('a second tap %i ms after the first hits nothing else', async (pause) => {
  const home = await stage.player('wrenfold-account')
  await tapTwice(home, button(home, 'About'), pause)
  expect(await home.title()).toBe('About')

  const form = await stage.player('wrenfold-forms')
  await form.open('Book a Table')
  const guests = form.page.getByRole('slider')
  const before = await guests.inputValue()
  const wheels = form.page.locator('.x-picker:visible')
  await tapTwice(form, form.page.getByLabel('Day'), pause)
  expect(await wheels.count()).toBe(1)
  await tapTwice(form, button(form, 'Done'), pause)
  expect(await wheels.count()).toBe(0)
  expect(await guests.inputValue()).toBe(before)

  const shop = await stage.player('wrenfold-ordering')
  await shop.page.evaluate(logIn)
  await shop.page.evaluate("addToCart('5', true)")
  await shop.page.getByRole('tab', { name: 'Order' }).tap()
  await tapTwice(shop, button(shop, 'Checkout'), pause)
  await tapTwice(shop, shop.page.locator('.timeslot_item:not(.unavailable)').first(), pause)
  expect(await shop.page.getByText('Select A Payment Method').filter({ visible: true }).count()).toBe(1)
  expect(await stage.services.requests('sendOrder.php')).toEqual([])

  await stage.services.answer({ path: 'fitnessTraining', body: twoMachines })
  const gym = await stage.player('wrenfold-training')
  await gym.open('Training')
  await gym.logIn()
  await button(gym, 'Start').tap()
  await tapTwice(gym, button(gym, 'Next'), pause)
  expect(await gym.title()).toBe('Bike')
  const done = await stage.services.requests('fitnessTraining')
  expect(done.filter(({ form }) => form.sync)).toHaveLength(1)
})

test.each([60, 200])('where nothing else has come, both of two taps %i ms apart count', async (pause) => {
  const menu = await stage.player('wrenfold-ordering')
  await menu.open('Menu', 'Lunch', 'Sandwiches')
  await button(menu, 'Add Smoked trout').tap()
  await tapTwice(menu, button(menu, 'One more'), pause)
  expect(await menu.page.getByRole('button', { name: 'Quantity: 3' }).isVisible()).toBe(true)

  const diary = await stage.player('wrenfold-events')
  await diary.open('Diary')
  const months = diary.page.locator('.month_grid_head:visible')
  const before = await months.innerText()
  await tapTwice(diary, button(diary, 'Next month'), pause)
  await tapTwice(diary, button(diary, 'Previous month'), pause)
  expect(await months.innerText()).toBe(before)
})

/** What becomes of a request. After the first and the third it has been carried out all the same. */
const endings = {
  cut: { lose: true },
  refused: { status: 500 },
  late: { delay: 2500 },
  'a web page': { body: '<!doctype html><title>Under maintenance</title>' },
}
type Ending = keyof typeof endings

interface Action {
  app: string
  path: string
  /** What the request that changes something has in its form or query. */
  sent: string
  open: (player: Player) => Promise<void>
  act: (player: Player) => Promise<void>
  /** What the user is told the first time, and at a second try that is answered; how often it has gone out by then. */
  told: Record<Ending, [first: string, second: string, count: number]>
}

const row = ({ page }: Player, name: string) =>
  page.locator('.x-list-row:visible').filter({ hasText: name }).first()
const enterCode = async (player: Player, action: string) => {
  await player.page.getByLabel('Passcode').fill('2580')
  await player.page.getByRole('dialog').getByRole('button', { name: action, exact: true }).tap()
}
const same = (first: string, second: string, count = 2): Action['told'] => {
  const told: [string, string, number] = [first, second, count]
  return { cut: told, refused: told, late: told, 'a web page': told }
}

const actions: Record<string, Action> = {
  'a coupon': {
    app: 'wrenfold-vouchers',
    path: 'appCouponData.php',
    sent: 'redeem',
    open: async (player) => {
      await player.open('Offers')
      await row(player, 'Cake').tap()
    },
    act: async (player) => {
      await button(player, 'Redeem').tap()
      await enterCode(player, 'Redeem')
    },
    told: {
      ...same('An error occured while redeeming', 'The coupon has been redeemed!'),
      late: ['An error occured while redeeming', 'The coupon has been redeemed!', 1],
      cut: ['The coupon has been redeemed!', '', 1],
    },
  },
  'a stamp': {
    app: 'wrenfold-vouchers',
    path: 'loyaltycardData.php',
    sent: 'stamp',
    open: async (player) => {
      await player.open('Stamp Cards')
      await row(player, 'Coffee card').tap()
    },
    act: async (player) => {
      await player.page.locator('.stamps:visible').tap()
      await enterCode(player, 'Redeem')
    },
    told: {
      ...same('Connection Error', 'has been stamped!'),
      late: ['Connection Error', 'has been stamped!', 1],
      cut: ['has been stamped!', '', 1],
    },
  },
  'a push to all customers': {
    app: 'wrenfold-owner',
    path: 'doAdvPUSH.php',
    sent: 'Soup',
    open: async (player) => {
      await player.open('Push')
      await player.page.getByLabel('Message').fill('Soup is ready')
    },
    act: (player) => button(player, 'Submit').tap(),
    told: same('Connection Error', 'Send Again?', 1),
  },
  'a message to the business': {
    app: 'wrenfold-messages',
    path: 'getMessage.php',
    sent: 'Are you open?',
    open: async (player) => {
      await player.open('Ask Us')
      await player.page.getByPlaceholder('Send a message...').fill('Are you open?')
    },
    act: (player) => button(player, 'Send').tap(),
    told: {
      ...same('Connection Error', ''),
      cut: ['Connection Error', '', 1],
      late: ['Connection Error', '', 1],
    },
  },
  'the owner’s login': {
    app: 'wrenfold-messages',
    path: 'getAppAuth.php',
    sent: 'kettle',
    open: async (player) => {
      await player.open('Your Apps')
      await player.page.getByLabel('Username:').fill('owner@wrenfold.example')
      await player.page.getByLabel('Password:').fill('kettle')
    },
    act: (player) => button(player, 'Login').tap(),
    told: same('Connection Error', ''),
  },
  'an order that the owner opens': {
    app: 'wrenfold-owner',
    path: 'getAction.php',
    sent: 'fetching',
    open: (player) => player.open('Orders'),
    act: (player) => row(player, 'Ann Lee').tap(),
    told: same('Connection Error', ''),
  },
}

test.each(Object.entries(actions))(
  '%s whose answer is missing: the user is told, and nothing is done twice unasked',
  async (_, { app, path, sent, open, act, told }) => {
    const seen: Record<string, unknown> = {}
    for (const [ending, order] of Object.entries(endings)) {
      const player = await stage.player(app)
      const { page, services } = player
      const box = page.getByRole('alertdialog').filter({ visible: true })
      await open(player)
      await wait(1000)
      await page.clock.install()
      await services.answer({ path, ...order, times: 1 })
      await act(player)
      if (ending === 'late') {
        await wait(1000)
        await page.clock.fastForward(61_000)
      }
      await box.waitFor()
      const first = await box.innerText()
      await button(player, 'OK').tap()
      await wait(ending === 'late' ? 2500 : 500)
      const [expected, answer] = told[ending as Ending]
      const isOver = expected !== 'Connection Error' && answer === ''
      if (!isOver) await act(player)
      await wait(1500)
      const second = (await box.count()) > 0 ? await box.innerText() : ''
      const requests = await services.requests(path)
      const count = requests.filter(({ form, query }) => JSON.stringify([form, query]).includes(sent)).length
      seen[ending] = [
        first.includes(expected) ? expected : first,
        second.includes(answer) ? answer : second,
        count,
      ]
      await player.context.close()
      await services.reset()
    }
    expect(seen).toEqual(told)
  },
)
