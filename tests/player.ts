import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Browser, BrowserContext, Locator, Page } from 'playwright-core'
import type { AppChanges, Services } from '../builder/client.ts'
import { root } from '../scripts/install.mjs'
import type { Settings } from '../src/core/settings.ts'
import { brokenStorage, changeSettings, keepTimeZones, storeOnce } from './pageScripts.ts'

declare global {
  /** What fakePhone.js puts on the page. */
  var fakePhone:
    | {
        /** Name and values of each call of a plugin. */
        calls: [name: string, ...values: unknown[]][]
        add(plugins: Record<string, Record<string, unknown>>): void
        fire(event: string): void
      }
    | undefined
}

/** How the browsers of phones name themselves. */
export const agents = {
  Android:
    'Mozilla/5.0 (Linux; Android 13; Pixel 7) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Mobile Safari/537.36',
  iOS: 'Mozilla/5.0 (iPhone; CPU iPhone OS 16_4 like Mac OS X) AppleWebKit/605.1.15',
}

/** How to open an app. `tabs`, `about` and `appearance` change its documents until the test ends. */
export interface PlayerOptions extends AppChanges {
  /** Settings that differ from those of the served player. */
  settings?: Partial<Settings>
  /** The page's query and fragment, such as "?mode=standalone". */
  address?: string
  /** Start from what an earlier player of this test left in the browser. */
  context?: BrowserContext
  /** Run inside the native shell of such a phone, as fakePhone.js plays it. */
  phone?: keyof typeof agents
  /** Run in another browser, such as `agents.Android`. */
  userAgent?: string
  /** The browser's text size in per cent. */
  textSize?: number
  /** Entries of the local store before the first start. */
  stored?: Record<string, string>
  /** What the browser does with all that the app wants to store. */
  storage?: 'refused' | 'full'
  /** A script that runs before the page's own ones: plugins of the phone, a patch. */
  before?: string | (() => void)
  /** Wait until the app can be used; true unless given. */
  ready?: boolean
}

/** One row may be tapped in this time. */
const rowGuard = 1000
/** A second tap right behind the back button's counts as one by mistake. */
const backGuard = 500

export const pictures = join(root, 'test-results')

/** A quick second tap counts for what was there at the first. */
const lookTime = 450
const lastTouches = new WeakMap<Page, number>()

/**
 * People see what has opened before they tap it. Impatient fingers are played by `tapTwice`, which does not wait.
 */
function lookBeforeTapping(page: Page): void {
  const locators = Object.getPrototypeOf(page.locator('body')) as Locator & { looks?: boolean }
  if (locators.looks) return
  locators.looks = true
  for (const way of ['tap', 'click', 'dblclick'] as const) {
    // eslint-disable-next-line @typescript-eslint/unbound-method -- called with the locator below
    const touch = locators[way]
    locators[way] = async function (options) {
      const page = this.page()
      // A browser hardly draws a window that lies behind another one, and a tap waits until things stand still.
      if (page.context().pages().length > 1) await page.bringToFront()
      await wait((lastTouches.get(page) ?? 0) + lookTime - Date.now())
      await touch.call(this, options)
      lastTouches.set(page, Date.now())
    }
  }
}

/** Keeps requests for such addresses from going out, until the function that it gives is called. */
export async function holdBack(place: BrowserContext | Page, addresses: string): Promise<() => void> {
  let release = () => {}
  const released = new Promise<void>((resolve) => (release = resolve))
  await place.route(addresses, async (route) => {
    await released
    await route.continue()
  })
  return release
}

/** An app in a browser, with what a person does to it. */
export class Player {
  readonly page: Page
  readonly context: BrowserContext
  readonly services: Services
  /**
   * Errors that the page threw. A test fails when some are left at its end; one that expects an error takes it out.
   */
  readonly errors: string[] = []

  private readonly address: string

  constructor(page: Page, services: Services, address: string) {
    this.page = page
    this.address = address
    this.context = page.context()
    this.services = services
    page.on('pageerror', (error) => this.errors.push(error.stack ?? error.message))
  }

  async start(): Promise<void> {
    const reply = await this.page.goto(this.address)
    if (!reply?.ok()) throw new Error(`${this.address}: ${reply?.status()} ${await reply?.text()}`)
  }

  /** Waits until the app can be used, after a reload for instance. */
  async ready(): Promise<void> {
    // Some tests start a dozen players at once.
    const options = { timeout: 60_000 }
    await this.page.waitForFunction(
      () => (globalThis as { app?: { isReady?: unknown } }).app?.isReady,
      undefined,
      options,
    )
  }

  /**
   * Goes to a page by the names on the way: `open('What’s on', 'Workshops')`. The first is on the bar, in the more
   * list or in the side menu; the others are rows.
   */
  async open(...names: string[]): Promise<void> {
    const [first = '', ...rows] = names
    const tab = this.page.getByRole('tab', { name: first, exact: true })
    if (await tab.isVisible()) {
      await tab.tap()
      await this.page.getByRole('tab', { name: first, exact: true, selected: true }).waitFor()
    } else {
      const menu = this.page.locator('.button-burger:visible').last()
      await ((await menu.isVisible()) ? menu : this.page.getByRole('tab', { name: 'More' })).tap()
      rows.unshift(first)
    }
    for (const name of rows) await this.openRow(name)
  }

  private async openRow(name: string): Promise<void> {
    const label = this.page.getByText(name, { exact: true })
    await this.page.locator('.x-list-row:visible').filter({ has: label }).last().tap()
    await this.waitForTitle(name)
    await this.page.waitForTimeout(rowGuard)
  }

  /** The title of the page in front, as a person sees it. */
  async title(): Promise<string | undefined> {
    return this.page.evaluate(titleInFront)
  }

  private async waitForTitle(title: string): Promise<void> {
    await this.page.waitForFunction(`(${titleInFront})() === ${JSON.stringify(title)}`)
  }

  /** Taps the back button of the page in front. */
  async back(): Promise<void> {
    // A page that has just closed by itself guards what was below it, too.
    await this.page.waitForTimeout(backGuard)
    await this.page.getByRole('button', { name: 'Back' }).filter({ visible: true }).last().tap()
    await this.page.waitForTimeout(backGuard)
  }

  /** Fills in the login that is on show, as Ann unless told otherwise. */
  async logIn(password = 'teacake', username = 'ann@wrenfold.example'): Promise<void> {
    await this.page.getByLabel('Username').fill(username)
    await this.page.getByLabel('Password', { exact: true }).fill(password)
    await this.page.getByRole('button', { name: 'Login' }).tap()
  }

  /** Goes to another page of the account tab. */
  async accountPage(name: string): Promise<void> {
    const choice = this.page.getByRole('radio', { name })
    await this.page.locator('label:visible').filter({ has: choice }).tap()
  }

  /** Presses Android's back key: in the native shell its own event, in a browser the way back. */
  async phoneBack(): Promise<void> {
    await this.page.evaluate(() => {
      if (globalThis.fakePhone) globalThis.fakePhone.fire('backbutton')
      else history.back()
    })
  }

  /**
   * Two taps of one impatient finger, so many ms apart. The page hears that they were, however busy the machine is.
   */
  async tapTwice(target: Locator, pause: number): Promise<void> {
    await target.scrollIntoViewIfNeeded()
    // What has just opened is looked at first.
    await wait(700)
    const box = await target.boundingBox()
    if (!box) throw new Error('There is nothing to tap')
    const client = await this.context.newCDPSession(this.page)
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

  /** Moves a finger over the middle of an element, as far as the element allows. */
  async swipe(place: Locator, direction: 'left' | 'right' | 'up' | 'down'): Promise<void> {
    await place.scrollIntoViewIfNeeded()
    const box = await place.boundingBox()
    if (!box) throw new Error('There is nothing to swipe on')
    const sign = direction === 'left' || direction === 'up' ? -1 : 1
    const isSideways = direction === 'left' || direction === 'right'
    const point = (part: number) => {
      const way = (part - 0.5) * 0.6 * sign
      return {
        x: box.x + box.width * (0.5 + (isSideways ? way : 0)),
        y: box.y + box.height * (0.5 + (isSideways ? 0 : way)),
      }
    }
    const client = await this.context.newCDPSession(this.page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', part?: number) =>
      client.send('Input.dispatchTouchEvent', { type, touchPoints: part === undefined ? [] : [point(part)] })
    await touch('touchStart', 0)
    for (let step = 1; step <= 10; step++) {
      await touch('touchMove', step / 10)
      await this.page.waitForTimeout(16)
    }
    await touch('touchEnd')
    await client.detach()
    // The browser takes a touch right behind it for the end of the movement.
    lastTouches.set(this.page, Date.now())
  }

  /**
   * Puts the phone into a pocket for a time in ms. When it wakes, timers that are over run first, and what came meanwhile is
   * read after them.
   */
  async sleep(time: number): Promise<void> {
    await this.page.evaluate(() => fakePhone!.fire('pause'))
    await this.page.clock.fastForward(time)
    await this.page.evaluate(() => fakePhone!.fire('resume'))
  }

  /** Waits until the player has called a function of the phone's plugins: "calendar.createEvent". */
  async phoneCalled(name: string): Promise<void> {
    await this.page.waitForFunction((name) => fakePhone!.calls.some(([called]) => called === name), name)
  }

  /** Keeps the requests of this page for a path from going out, until the function that it gives is called. */
  async holdBack(path: string): Promise<() => void> {
    return holdBack(this.page, `**/${path}*`)
  }

  /** Breaks the connection to the services, for every player of the test. */
  async offline(): Promise<void> {
    await this.services.answer({ path: '*', drop: true })
  }

  async online(): Promise<void> {
    await this.services.restore('*')
  }

  /** Saves what the screen shows to test-results/. */
  async picture(name: string): Promise<void> {
    mkdirSync(pictures, { recursive: true })
    await this.page.screenshot({ path: join(pictures, `${name}.png`) })
  }
}

/** Makes a phone-size page for an app, which `start` then opens. */
export async function preparePlayer(
  browser: Browser,
  services: Services,
  appcode: string,
  options: PlayerOptions,
): Promise<Player> {
  const { tabs, about, appearance } = options
  if (tabs || about || appearance) await services.change(appcode, { tabs, about, appearance })
  const context = options.context ?? (await openBrowser(browser, options))
  const page = await context.newPage()
  lookBeforeTapping(page)
  const address = `${services.player}/${appcode}/${options.address ?? ''}`
  if (options.textSize) {
    const client = await context.newCDPSession(page)
    const standard = (16 * options.textSize) / 100
    await client.send('Page.setFontSizes', { fontSizes: { standard } })
  }
  if (options.settings) await page.addInitScript(changeSettings, options.settings)
  if (options.stored) await page.addInitScript(storeOnce, options.stored)
  if (options.storage) await page.addInitScript(brokenStorage, options.storage)
  if (options.phone) {
    await page.clock.install()
    await page.addInitScript(keepTimeZones)
    await page.addInitScript({ path: join(root, 'tests/fakePhone.js') })
  }
  if (options.before) await page.addInitScript(options.before)
  return new Player(page, services, address)
}

function openBrowser(browser: Browser, { phone, userAgent }: PlayerOptions): Promise<BrowserContext> {
  return browser.newContext({
    viewport: { width: 375, height: 667 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'en-GB',
    timezoneId: 'Europe/London',
    userAgent: userAgent ?? (phone && agents[phone]),
  })
}

/** Runs in the page. */
export function titleInFront(): string | undefined {
  const top = document.elementFromPoint(innerWidth / 2, 20)
  return top?.closest('.x-toolbar')?.querySelector('.x-toolbar-title')?.textContent?.trim()
}
