import type { BrowserContext, Page, Request, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

const phone = { viewport: { width: 375, height: 667 }, hasTouch: true, isMobile: true }

/** On the bar, in the more list, and data for both. */
const tabs = ['gallery', 'rssfeed', 'blobview', 'loyalty', 'quiz', 'cart'].map((name, index) => ({
  tab_id: String(901 + index),
  name,
  label: name,
}))

/** What may happen to a request. The silent one gets neither an answer nor an error. */
const faults = {
  silent: () => Promise.resolve(),
  refused: (route: Route) => route.fulfill({ status: 500, body: 'Oops' }),
  'broken off': (route: Route) => route.abort(),
}
type Fault = keyof typeof faults
const names = Object.keys(faults) as Fault[]

/** Most browsers never ask again for a script whose import has failed; the one of the tests does. */
async function breakRequests(context: BrowserContext, isMeant: (path: string) => boolean, fault: Fault) {
  const remembered = new Set<string>()
  const onTheirWay = new Set<Request>()
  let isBroken = true
  context.on('request', (request) => onTheirWay.add(request))
  context.on('requestfinished', (request) => onTheirWay.delete(request))
  context.on('requestfailed', (request) => onTheirWay.delete(request))
  await context.route('**/*', async (route) => {
    const request = route.request()
    if (request.isNavigationRequest()) remembered.clear()
    const isScript = request.resourceType() === 'script'
    const path = pathOf(request.url())
    const breaks = (isBroken && isMeant(path)) || (isScript && remembered.has(path))
    if (!breaks) return route.continue()
    if (isScript) remembered.add(path)
    if (fault === 'silent') onTheirWay.delete(request)
    return faults[fault](route)
  })
  return {
    mend: () => (isBroken = false),
    /** Resolves once everything has arrived that comes at all. */
    arrival: () => expect.poll(() => onTheirWay.size, { timeout: 60_000, interval: 10 }).toBe(0),
  }
}

/** Services by their names, code without the mark of its version. */
function pathOf(address: string): string {
  return new URL(address).pathname.split('/').slice(2).join('/')
}

async function lookAt(page: Page): Promise<string> {
  return page.evaluate(() => {
    const isShown = (one: Element) =>
      (one as HTMLElement).offsetParent !== null || one.closest('dialog[open]')
    const ways = [...document.querySelectorAll('button')].filter(isShown).map((one) => one.textContent.trim())
    const way = ways.find((text) => ['Yes', 'Retry'].includes(text))
    const isCovered = document.querySelector('#starting') || !document.querySelector('#tabpanel')
    if (way && isCovered) return way
    return document.querySelector('#tabpanel .x-panel') && !document.querySelector('#starting')
      ? 'stands'
      : ''
  })
}

/**
 * Lets the page's time pass until the app stands or offers a way on. Gives which, and after how many seconds. On a busy
 * machine real answers take longer: the page's time stands still for them.
 */
async function outcome(page: Page, arrival: () => Promise<void>): Promise<{ end: string; seconds: number }> {
  for (let seconds = 0; seconds < 200; seconds++) {
    for (let look = 0; look < 2; look++) {
      await arrival()
      const end = await lookAt(page).catch(() => '')
      if (end) return { end, seconds }
      await page.waitForTimeout(40)
    }
    await page.clock.runFor(1000).catch(() => {})
  }
  return { end: 'nothing', seconds: 200 }
}

const kinds = ['first', 'later', 'PayPal']

test.each(kinds)(
  'a %s start ends in an app or in a way on, whichever request or file does not come',
  async (kind) => {
    await stage.services.answer({ path: 'getGallery.php', body: [] })
    await stage.services.change('wrenfold', { tabs })
    const address = `${stage.services.player}/wrenfold/`

    // A whole start tells what it asks for. What it keeps makes the later ones; their code is that of a new release.
    const before = await stage.browser.newContext(phone)
    const whole = await before.newPage()
    const asked = new Set<string>()
    whole.on('request', (request) => {
      const isNeeded = !request.isNavigationRequest() && request.resourceType() !== 'image'
      if (isNeeded && request.url().startsWith('http')) asked.add(pathOf(request.url()))
    })
    await whole.goto(address)
    let stored: Awaited<ReturnType<BrowserContext['storageState']>> | undefined
    await whole.waitForFunction('globalThis.app?.isReady')
    if (kind === 'PayPal') {
      asked.clear()
      await whole.evaluate(`localStorage.app_wrenfold_webappPaypalCallback_actionId = '7'`)
      const storageState = await before.storageState()
      await whole.reload()
      await expect.poll(() => [...asked].some((path) => path.includes('Paypal'))).toBe(true)
      stored = storageState
    }
    const storageState = kind === 'first' ? undefined : (stored ?? (await before.storageState()))
    await before.close()

    const ends: Record<string, string> = {}
    // Each kind of start meets another fault with each file.
    const queue = [...asked]
      .filter((path) => kind !== 'PayPal' || /paypal/i.test(path))
      .map((path) => ({ path, fault: names[(path.length + kinds.indexOf(kind)) % names.length] ?? 'silent' }))
    const work = async () => {
      for (let next = queue.shift(); next; next = queue.shift()) {
        const { path, fault } = next
        const context = await stage.browser.newContext({ ...phone, ...(storageState && { storageState }) })
        const { mend, arrival } = await breakRequests(context, (one) => one === path, fault)
        const page = await context.newPage()
        await page.clock.install({ time: Date.now() })
        // The clock runs until it hears of this, and can't be stopped at a time that is over.
        await page.clock.pauseAt(Date.now() + 60_000)
        await page.goto(address, { waitUntil: 'commit' })
        const { end, seconds } = await outcome(page, arrival)
        let result = `${end} after ${seconds}`
        if (end === 'Yes' || end === 'Retry') {
          mend()
          let isLeft = false
          page.once('framenavigated', () => (isLeft = true))
          const way = page.getByRole('button', { name: /^(Yes|Retry)$/ })
          for (let tries = 0; !isLeft && tries < 20; tries++) {
            await arrival()
            // "Retry" gives way to "Yes" once the connection is back, perhaps below the finger.
            await way.tap({ timeout: 2000 }).catch(() => {})
            await page.clock.runFor(100).catch(() => {})
          }
          result += `, then ${(await outcome(page, arrival)).end}`
        }
        ends[`${path} ${fault}`] = result
        await context.close()
      }
    }
    await Promise.all(Array.from({ length: 6 }, work))
    expect(Object.entries(ends).filter(([, end]) => !/stands/.test(end))).toEqual([])
  },
  600_000,
)

test.each([
  ['wrenfold', 'levelForm', 'showPopupSelectLevel(1)', 'Select Level'],
  ['wrenfold-forms', 'contacts', `createContactsWidgetTab('Friends', { show: true })`, 'Friends'],
])('in %s the code of "%s" that does not come is told, and comes at the second try', async (...row) => {
  const [app, file, open, title] = row
  const player = await stage.player(app)
  const { page, context } = player
  const { mend } = await breakRequests(context, (path) => path.startsWith(`assets/${file}-`), 'broken off')
  await page.evaluate(`void ${open}`)
  await page.getByText('Connection Error', { exact: true }).waitFor()
  mend()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  await page.evaluate(`void ${open}`)
  await page.getByText(title, { exact: true }).filter({ visible: true }).last().waitFor()
})
