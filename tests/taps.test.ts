import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

const button = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last()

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
    await home.tapTwice(button(home, 'About'), pause)
    await expect.poll(() => home.title()).toBe('About')
  },
  'wheels, and what they covered': async (pause) => {
    const form = await stage.player('wrenfold-forms')
    await form.open('Book a Table')
    const guests = form.page.getByRole('slider')
    const before = await guests.inputValue()
    const wheels = form.page.locator('.x-picker:visible')
    await form.tapTwice(form.page.getByLabel('Day'), pause)
    await expect.poll(() => wheels.count()).toBe(1)
    await form.tapTwice(button(form, 'Done'), pause)
    await expect.poll(() => wheels.count()).toBe(0)
    expect(await guests.inputValue()).toBe(before)
  },
  'sheets behind each other': async (pause) => {
    const shop = await stage.player('wrenfold-ordering')
    await shop.page.evaluate(logIn)
    await shop.page.evaluate("addToCart('5', true)")
    await shop.page.getByRole('tab', { name: 'Order' }).tap()
    await shop.tapTwice(button(shop, 'Checkout'), pause)
    await shop.tapTwice(shop.page.locator('.timeslot_item:not(.unavailable)').first(), pause)
    const methods = shop.page.getByText('Select A Payment Method').filter({ visible: true })
    await expect.poll(() => methods.count()).toBe(1)
    expect(await stage.services.requests('sendOrder.php')).toEqual([])
  },
  'the same button of the next page': async (pause) => {
    await stage.services.answer({ path: 'fitnessTraining', body: twoMachines })
    const gym = await stage.player('wrenfold-training')
    await gym.open('Training')
    await gym.logIn()
    await button(gym, 'Start').tap()
    await gym.tapTwice(button(gym, 'Next'), pause)
    await expect.poll(() => gym.title()).toBe('Bike')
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
    await menu.tapTwice(button(menu, 'One more'), pause)
    await menu.page.getByRole('button', { name: 'Quantity: 3' }).waitFor()
  }
  const months = async () => {
    const diary = await stage.player('wrenfold-events')
    await diary.open('Diary')
    const head = diary.page.locator('.month_grid_head:visible')
    const before = await head.innerText()
    await diary.tapTwice(button(diary, 'Next month'), pause)
    await diary.tapTwice(button(diary, 'Previous month'), pause)
    await expect.poll(() => head.innerText()).toBe(before)
  }
  await Promise.all([dishes(), months()])
})
