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

/** What comes where the finger is. */
const opened: Record<string, (pause: number) => Promise<void>> = {
  'a list': async (pause) => {
    const home = await stage.player('wrenfold-account')
    await tapTwice(home, button(home, 'About'), pause)
    expect(await home.title()).toBe('About')
  },
  'wheels, and what they covered': async (pause) => {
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
  },
  'sheets behind each other': async (pause) => {
    const shop = await stage.player('wrenfold-ordering')
    await shop.page.evaluate(logIn)
    await shop.page.evaluate("addToCart('5', true)")
    await shop.page.getByRole('tab', { name: 'Order' }).tap()
    await tapTwice(shop, button(shop, 'Checkout'), pause)
    await tapTwice(shop, shop.page.locator('.timeslot_item:not(.unavailable)').first(), pause)
    expect(await shop.page.getByText('Select A Payment Method').filter({ visible: true }).count()).toBe(1)
    expect(await stage.services.requests('sendOrder.php')).toEqual([])
  },
  'the same button of the next page': async (pause) => {
    await stage.services.answer({ path: 'fitnessTraining', body: twoMachines })
    const gym = await stage.player('wrenfold-training')
    await gym.open('Training')
    await gym.logIn()
    await button(gym, 'Start').tap()
    await tapTwice(gym, button(gym, 'Next'), pause)
    expect(await gym.title()).toBe('Bike')
    const done = await stage.services.requests('fitnessTraining')
    expect(done.filter(({ form }) => form.sync)).toHaveLength(1)
  },
}

test.each([60, 200, 350])('a second tap %i ms after the first hits nothing else', async (pause) => {
  await Promise.all(Object.values(opened).map((check) => check(pause)))
})

test.each([60, 200])('where nothing else has come, both of two taps %i ms apart count', async (pause) => {
  const dishes = async () => {
    const menu = await stage.player('wrenfold-ordering')
    await menu.open('Menu', 'Lunch', 'Sandwiches')
    await button(menu, 'Add Smoked trout').tap()
    await tapTwice(menu, button(menu, 'One more'), pause)
    expect(await menu.page.getByRole('button', { name: 'Quantity: 3' }).isVisible()).toBe(true)
  }
  const months = async () => {
    const diary = await stage.player('wrenfold-events')
    await diary.open('Diary')
    const head = diary.page.locator('.month_grid_head:visible')
    const before = await head.innerText()
    await tapTwice(diary, button(diary, 'Next month'), pause)
    await tapTwice(diary, button(diary, 'Previous month'), pause)
    expect(await head.innerText()).toBe(before)
  }
  await Promise.all([dishes(), months()])
})
