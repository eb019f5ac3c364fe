import { expect, test } from 'vitest'
import { setStage } from './harness.ts'
import { pressAndWait } from './pageScripts.ts'
import { logIn, moments, seed, Unlucky } from './unlucky.ts'

/**
 * What must never happen with orders, points, places and messages, whenever the connection breaks, the page is loaded
 * anew or the storage is full. `PLAYER_SEED` repeats a run, `PLAYER_MOMENTS` makes it longer, and `PLAYER_AREAS` names
 * the areas below that it is for.
 */
const stage = setStage()

declare const vl: {
  login: { userSession: { doLogin(details: object): Promise<void> } }
  navigate: { changeToTab(tab: string): void }
}

declare let json_AddedItem: { note: string }[]
declare function addToCart(id: string, silent: boolean, line: object): void
declare function sendOrder(method: object): Promise<void>
declare function clearCartLocalStorage(): void
declare function initCart(): void

function isInCart({ player: { page } }: Unlucky, note: string): Promise<boolean> {
  return page.evaluate((note) => json_AddedItem.some((one) => one.note === note), note)
}

async function orders(story: string[]): Promise<void> {
  const unlucky = await Unlucky.open(stage, 'wrenfold-ordering', story)
  const { page } = unlucky.player
  await logIn(unlucky)

  for (let moment = 1; moment <= moments; moment++) {
    const note = `order-${moment}.`
    story.push(note)
    await page.evaluate((note) => addToCart('5', true, { id: '5', note }), note)
    const isSent = async () => !(await isInCart(unlucky, note))
    await unlucky.insist(isSent, async () => {
      // Whoever is asked rings the café first.
      const hasArrived = (await unlucky.arrived('sendOrder.php', note)) > 0
      await unlucky.suffer('sendOrder.php', ['none', 'unreached', 'unanswered', 'reloaded'], () =>
        page.evaluate(
          (answer) => {
            globalThis.boxAnswer = answer
            return sendOrder({ ref: 'cash' })
          },
          hasArrived ? 'No' : 'Yes',
        ),
      )
      if (hasArrived) {
        await page.evaluate(() => {
          clearCartLocalStorage()
          initCart()
        })
      }
    })
    expect(await unlucky.arrived('sendOrder.php', note)).toBe(1)
    expect(await isInCart(unlucky, note)).toBe(false)
  }
}

declare function changetotab(type: false, name: string): void

async function messages(story: string[]): Promise<void> {
  const unlucky = await Unlucky.open(stage, 'wrenfold-messages', story)
  const { page } = unlucky.player
  const field = page.getByPlaceholder('Send a message...').filter({ visible: true })
  const bubbles = (text: string) => page.locator('.message_bubble:visible', { hasText: text }).count()
  const path = 'getMessage.php'

  for (let moment = 1; moment <= moments; moment++) {
    const text = `message-${moment}.`
    story.push(text)
    const isShown = async () => {
      await unlucky.player.open('Ask Us')
      await expect.poll(() => page.locator('.message_mask').count()).toBe(0)
      return (await bubbles(text)) > 0
    }
    await unlucky.insist(isShown, async () => {
      if ((await field.inputValue()) !== text) await field.fill(text)
      await unlucky.suffer(path, ['none', 'unreached', 'unanswered', 'reloaded'], async () => {
        await page.evaluate(() => document.querySelector<HTMLElement>('.message_send')?.click())
        await page.waitForFunction(() => !document.querySelector('.message_mask'))
      })
    })
    expect(await unlucky.arrived(path, text)).toBe(1)
    expect(await bubbles(text)).toBe(1)
  }
}

async function bookings(story: string[]): Promise<void> {
  const tabs = [
    {
      tab_id: '7',
      name: 'event',
      label: 'Events',
      tab_blob: {
        1: { name: 'name', type: 'input', title: 'Name', order: '10', req: true },
        2: { name: 'send', type: 'submitButton', title: 'Book', order: '20' },
      },
    },
  ]
  const unlucky = await Unlucky.open(stage, 'wrenfold-events', story, { tabs })
  const { player } = unlucky
  const { page } = player
  const button = (name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true })
  const name = page.getByRole('textbox', { name: 'Name*' })
  const path = 'getBooking.php'

  const openForm = async () => {
    if (!(await button('Request Booking').isVisible())) {
      await unlucky.reload()
      await player.open('Events')
      await page.waitForTimeout(1000)
      await page.locator('.x-list-row:visible', { hasText: 'Songs at the Lock' }).first().tap()
    }
    await button('Request Booking').tap()
  }

  // Each has a form that rests for a second.
  for (let moment = 1; moment <= moments / 3; moment++) {
    const guest = `guest-${moment}.`
    story.push(guest)
    const hasArrived = async () => (await unlucky.arrived(path, guest)) > 0
    const isBooked = async () => (await hasArrived()) && !(await name.isVisible())
    await unlucky.insist(isBooked, async () => {
      if (!(await name.isVisible())) await openForm()
      await name.fill(guest)
      const answer = (await hasArrived()) ? 'No' : 'Yes'
      await page.evaluate((answer) => (globalThis.boxAnswer = answer), answer)
      await unlucky.suffer(path, ['none', 'unreached', 'unanswered', 'reloaded'], async () => {
        await page.evaluate(pressAndWait, 'Book')
      })
      if (answer === 'No' && (await name.isVisible())) await player.back()
    })
    expect(await unlucky.arrived(path, guest)).toBe(1)
  }
}

declare const loyaltyFacades: { val: { GetReedemPanel(): void; update(): Promise<void> } }[]

async function points(story: string[]): Promise<void> {
  const unlucky = await Unlucky.open(stage, 'wrenfold-loyalty', story)
  const { player } = unlucky
  const { page, services } = player
  let left = 160
  const total = () => page.locator('.points_total:visible').last().innerText()

  for (let moment = 1; moment <= moments; moment++) {
    await player.open('Rewards')
    const amount = unlucky.one([1, 2, 3, 500])
    const code = unlucky.one(['4321', '4321', '4321', '1234'])
    story.push(`${amount} points with ${code}`)
    let isUnknown = false
    await unlucky.suffer('loyaltyData.php', ['none', 'unreached', 'unanswered'], async () => {
      const isUnnoted = story.at(-1) === 'unanswered, storage full'
      await page.evaluate(() => loyaltyFacades[0]?.val.GetReedemPanel())
      await page.getByLabel('Points', { exact: true }).fill(String(amount))
      await page.getByLabel('Password').last().fill(code)
      await page.evaluate(() => (globalThis.boxTexts = []))
      await page.getByRole('button', { name: 'Redeem', exact: true }).last().tap()
      await page.waitForFunction(() => (globalThis.boxTexts ?? []).length > 0)
      const [said] = await page.evaluate(() => globalThis.boxTexts ?? [])
      const isGranted = said?.includes('Success') ?? false
      story.push(said ?? '')
      if (isGranted) expect([amount < 500, code]).toEqual([true, '4321'])
      if (isGranted) left -= amount
      else await player.back()
      isUnknown = isUnnoted && (said?.includes('No data connection') ?? false)
    })
    if (isUnknown) {
      // Without an answer and without room for a note, only the server can tell whether it has counted it.
      await unlucky.reload()
      await player.open('Rewards')
      left = Number(await total())
    }
  }
  await unlucky.reload()
  await player.open('Rewards')
  await expect.poll(total).toBe(String(left))
  const [first] = await services.requests('loyaltyData.php')
  const query = new URLSearchParams(first?.query as Record<string, string>)
  query.delete('offlineredeem')
  const known = (await (await fetch(`${services.address}/services/loyaltyData.php?${query}`)).json()) as {
    user: { points: number }
  }
  expect(known.user.points).toBe(left)
}

declare function showWidgetById(tab: string): void
declare const contentActions: { do(action: object): void }
declare function logout_clear_list(answer: 'yes'): void

async function locks(story: string[]): Promise<void> {
  const secret = 'The key is under the mat'
  const tabs = [
    { tab_id: '11', name: 'blobview', label: 'Open', tab_blob: 'Come in' },
    { tab_id: '12', name: 'blobview', label: 'Closed', tab_blob: secret, tab_locked: '1' },
  ]
  const unlucky = await Unlucky.open(stage, 'wrenfold-locked', story, { tabs })
  const { player } = unlucky
  const { page } = player
  const isShown = () =>
    page.evaluate((secret) => {
      const places = [...document.querySelectorAll('*')].filter(
        (one) => one.childElementCount === 0 && one.textContent?.includes(secret),
      )
      return places.some((place) => {
        const { left, top } = place.getBoundingClientRect()
        return place.contains(document.elementFromPoint(left + 1, top + 1))
      })
    }, secret)
  const ways = {
    tab: () => page.getByRole('tab', { name: 'Closed' }).tap({ force: true, timeout: 1000 }),
    'its number': () => page.evaluate(() => vl.navigate.changeToTab('12')),
    'its widget': () => page.evaluate(() => showWidgetById('12')),
    'a link': () => page.evaluate(() => contentActions.do({ type: 'open_tab', tab_id: '12' })),
    'the way back': () => page.keyboard.press('Escape'),
    'a new start': () => player.start().then(() => player.ready()),
  }
  let isAdmitted = false
  for (let moment = 1; moment <= moments; moment++) {
    const deed = unlucky.one(['log in', 'log in wrongly', 'log out', 'look', 'look'])
    const way = unlucky.one(Object.keys(ways)) as keyof typeof ways
    story.push(`${deed}, then by ${way}`)
    if (deed === 'log in') isAdmitted = true
    await unlucky.suffer('submitLogin.php', ['none', 'unreached', 'unanswered', 'reloaded'], async () => {
      if (deed === 'log out') await page.evaluate(() => logout_clear_list('yes'))
      else if (deed !== 'look') {
        const password = deed === 'log in' ? 'teacake' : 'scone'
        await page.evaluate(
          (password) => vl.login.userSession.doLogin({ username: 'ann@wrenfold.example', password }),
          password,
        )
      }
    })
    if (deed === 'log out') isAdmitted = false
    await ways[way]().catch(() => {})
    await page.waitForTimeout(100)
    if (!isAdmitted) expect(await isShown()).toBe(false)
  }
  // The test must be able to see it.
  await page.evaluate(() =>
    vl.login.userSession.doLogin({ username: 'ann@wrenfold.example', password: 'teacake' }),
  )
  await unlucky.reload()
  await page.getByRole('tab', { name: 'Closed' }).tap()
  await expect.poll(isShown).toBe(true)
}

const areas = { orders, points, bookings, messages, locks }

test(
  `nothing is lost, nothing comes twice, and no lock gives way (seed ${seed}, ${moments} moments)`,
  // A second try could hide what happens twice only now and then.
  { retry: 0, timeout: moments * 30_000 + 60_000 },
  async () => {
    const wanted = process.env.PLAYER_AREAS?.split(',') ?? Object.keys(areas)
    const failures: string[] = []
    const walk = async ([name, area]: [string, (story: string[]) => Promise<void>]) => {
      const story: string[] = []
      await area(story).catch((error: Error) => {
        failures.push(`${name}: ${story.join('\n')}\n${error.stack}`)
      })
    }
    await Promise.all(
      Object.entries(areas)
        .filter(([name]) => wanted.includes(name))
        .map(walk),
    )
    expect(failures.join('\n\n')).toBe('')
  },
)
