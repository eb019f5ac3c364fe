import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import type { Browser, BrowserContext, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import { startServices } from '../builder/client.ts'
import type { Services } from '../builder/client.ts'
import { findBrowser, root } from '../scripts/install.mjs'
import type { Settings } from '../src/core/settings.ts'

export interface PlayerOptions {
  /** Settings that differ from those of the served player. */
  settings?: Partial<Settings>
  /** The page's query and fragment, such as "?mode=standalone". */
  address?: string
  /** Start from what an earlier player of this test left in the browser. */
  context?: BrowserContext
  /** Entries of the local store before the first start. */
  stored?: Record<string, string>
  /** A script that runs before the page's own ones: a stand-in for the phone, a patch. */
  before?: string | (() => void)
  /** Wait until the app can be used; true unless given. */
  ready?: boolean
}

export interface Player {
  page: Page
  context: BrowserContext
  /**
   * Errors that the page threw. A test fails when some are left at its end; one that expects an error takes it out.
   */
  errors: string[]
  /** Waits until the app can be used, after a reload for instance. */
  ready(): Promise<void>
  /** Saves what the screen shows to test-results/. */
  picture(name: string): Promise<void>
}

export interface Stage {
  services: Services
  browser: Browser
  /** Opens an app on a phone-size page. */
  player(appcode?: string, options?: PlayerOptions): Promise<Player>
}

const pictures = join(root, 'test-results')

/**
 * Sets a test file up: services with the built player, and a browser. After each test the pages close and the
 * services forget everything.
 */
export function setStage(): Stage {
  let services: Services | undefined
  let browser: Browser | undefined
  let players: Player[] = []

  beforeAll(async () => {
    const executablePath = findBrowser()
    if (!executablePath) throw new Error('No browser: install Chromium or name one in PLAYER_BROWSER')
    services = await startServices(process.env.PLAYER_DIST ?? join(root, 'dist'))
    browser = await chromium.launch({ executablePath })
  })

  afterEach(async (test) => {
    const opened = players
    players = []
    if (test.task.result?.state === 'fail') {
      const name = test.task.name.replace(/\W+/g, '-')
      await Promise.all(
        opened.map((player, index) => player.picture(`failed-${name}-${index}`).catch(() => {})),
      )
    }
    await Promise.all([...new Set(opened.map(({ context }) => context))].map((context) => context.close()))
    await services?.reset()
    expect(opened.flatMap(({ errors }) => errors)).toEqual([])
  })

  afterAll(async () => {
    await browser?.close()
    await services?.stop()
  })

  return {
    get services() {
      if (!services) throw new Error('The services run only during tests')
      return services
    },
    get browser() {
      if (!browser) throw new Error('The browser runs only during tests')
      return browser
    },
    async player(appcode = 'wrenfold', options = {}) {
      const context =
        options.context ??
        (await this.browser.newContext({
          viewport: { width: 375, height: 667 },
          deviceScaleFactor: 2,
          hasTouch: true,
          isMobile: true,
          locale: 'en-GB',
          timezoneId: 'Europe/London',
        }))
      const page = await context.newPage()
      const player: Player = {
        page,
        context,
        errors: [],
        ready: async () => {
          await page.waitForFunction(() => (globalThis as { app?: { isReady?: unknown } }).app?.isReady)
        },
        picture: async (name) => {
          mkdirSync(pictures, { recursive: true })
          await page.screenshot({ path: join(pictures, `${name}.png`) })
        },
      }
      players.push(player)
      page.on('pageerror', (error) => player.errors.push(error.stack ?? error.message))

      if (options.settings) await page.addInitScript(changeSettings, options.settings)
      if (options.stored) await page.addInitScript(storeOnce, options.stored)
      if (options.before) await page.addInitScript(options.before)
      await page.goto(`${this.services.player}/${appcode}/${options.address ?? ''}`)
      if (options.ready !== false) await player.ready()
      return player
    },
  }
}

/** Lays the test's settings over those that settings.js is about to set. */
function changeSettings(changes: Partial<Settings>) {
  let served: Partial<Settings> | undefined
  Object.defineProperty(globalThis, 'playerSettings', {
    get: () => ({ ...served, ...changes }),
    set: (settings: Partial<Settings>) => (served = settings),
  })
}

/** A reload must find what the app itself has stored since. */
function storeOnce(entries: Record<string, string>) {
  if (sessionStorage.getItem('stored-by-test')) return
  sessionStorage.setItem('stored-by-test', '1')
  for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, value)
}
