import { join } from 'node:path'
import { chromium } from 'playwright-core'
import type { Browser } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import { startServices } from '../builder/client.ts'
import type { Services } from '../builder/client.ts'
import { findBrowser, root } from '../scripts/install.mjs'
import { preparePlayer } from './player.ts'
import type { Player, PlayerOptions } from './player.ts'

export { agents } from './player.ts'
export type { Player, PlayerOptions } from './player.ts'

export interface Stage {
  services: Services
  browser: Browser
  /** Opens an app on a phone-size page: the café unless another is named. */
  player(appcode?: string, options?: PlayerOptions): Promise<Player>
  player(options: PlayerOptions): Promise<Player>
}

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
    async player(app: string | PlayerOptions = 'wrenfold', more: PlayerOptions = {}) {
      const [appcode, options] = typeof app === 'string' ? [app, more] : ['wrenfold', app]
      const player = await preparePlayer(this.browser, this.services, appcode, options)
      players.push(player)
      await player.start()
      if (options.ready !== false) await player.ready()
      return player
    },
  }
}
