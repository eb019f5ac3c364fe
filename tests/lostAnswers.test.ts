import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

const button = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last()

/** What becomes of a request. After the first and the third it has been carried out all the same. */
const endings = {
  cut: { lose: true },
  refused: { status: 500 },
  late: { delay: 'restored' },
  'a web page': { body: '<!doctype html><title>Under maintenance</title>' },
} as const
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

/** Does it, and again if the user would: what they are told each time, and how often it went out. */
async function tryTwice({ app, path, sent, open, act, told }: Action, ending: Ending) {
  const player = await stage.player(app)
  const { page, services } = player
  const box = page.getByRole('alertdialog').filter({ visible: true })
  const countSent = async () => {
    const requests = await services.requests(path)
    return requests.filter(({ form, query }) => JSON.stringify([form, query]).includes(sent)).length
  }
  await open(player)
  await wait(1000)
  await page.clock.install()
  await services.answer({ path, sent, ...endings[ending], times: 1 })
  await act(player)
  if (ending === 'late') {
    // The user is told long before the answer comes.
    await expect.poll(countSent).toBe(1)
    await page.clock.runFor(61_000)
  }
  await box.waitFor()
  const first = await box.innerText()
  await button(player, 'OK').tap()
  await services.restore(path)
  await wait(500)
  const [expected, answer, count] = told[ending]
  const isOver = expected !== 'Connection Error' && answer === ''
  if (!isOver) await act(player)
  // Long enough for what must not come; what must come may take longer.
  await wait(1500)
  if (answer) await box.waitFor()
  await expect.poll(countSent).toBeGreaterThanOrEqual(count)
  const second = (await box.count()) > 0 ? await box.innerText() : ''
  return [
    first.includes(expected) ? expected : first,
    second.includes(answer) ? answer : second,
    await countSent(),
  ]
}

test.each(Object.keys(endings) as Ending[])(
  'an answer that is missing (%s): the user is told, and nothing is done twice unasked',
  async (ending) => {
    // Each has an endpoint of its own, so they go side by side.
    const tries = Object.entries(actions).map(async ([name, action]) => [
      name,
      await tryTwice(action, ending),
    ])
    const expected = Object.entries(actions).map(([name, { told }]) => [name, told[ending]])
    expect(await Promise.all(tries)).toEqual(expected)
  },
)
