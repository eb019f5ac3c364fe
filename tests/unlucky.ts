import { setTimeout as wait } from 'node:timers/promises'
import type { Player, PlayerOptions, Stage } from './harness.ts'
import { answerBoxes, fillStorage, freeStorage } from './pageScripts.ts'

/** `PLAYER_SEED` repeats a run, and `PLAYER_MOMENTS` makes it longer. */
export const seed = Number(process.env.PLAYER_SEED ?? 1)
export const moments = Number(process.env.PLAYER_MOMENTS ?? 25)

/** Numbers from 0 to 1, the same ones for the same seed. */
function randomOf(start: number): () => number {
  let state = start
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** How often a customer tries to get something done. */
const patience = 5

type Cut = 'none' | 'unreached' | 'unanswered' | 'reloaded'

/** An app whose user has bad luck. */
export class Unlucky {
  readonly player: Player
  private readonly app: string
  readonly random: () => number
  /** What has happened, for the message of a failure. */
  private readonly story: string[]
  /** This time nothing goes wrong. */
  isSpared = false

  constructor(app: string, player: Player, story: string[], luck = seed) {
    this.random = randomOf(luck)
    this.app = app
    this.player = player
    this.story = story
  }

  static async open(stage: Stage, app: string, story: string[], options?: PlayerOptions): Promise<Unlucky> {
    const player = await stage.player(app, { ...options, before: answerBoxes })
    await player.page.emulateMedia({ reducedMotion: 'reduce' })
    await player.page.evaluate(fillStorage)
    await player.page.evaluate(freeStorage)
    return new Unlucky(app, player, story)
  }

  one<T>(choices: readonly T[]): T {
    return choices[Math.floor(this.random() * choices.length)] as T
  }

  /** Tries until it is done. The last time, nothing goes wrong. */
  async insist(isDone: () => Promise<boolean>, attempt: () => Promise<void>): Promise<void> {
    for (let tries = 1; tries <= patience && !(await isDone()); tries++) {
      this.isSpared = tries === patience
      await attempt()
    }
    this.isSpared = false
  }

  /** Does something while one of the cuts happens to requests for a path, perhaps without room in the storage. */
  async suffer(path: string, cuts: readonly Cut[], act: () => Promise<unknown>): Promise<void> {
    const { page, context, services } = this.player
    const cut = this.isSpared ? 'none' : this.one(cuts)
    const isFull = !this.isSpared && this.random() < 0.3
    const delay = this.random() * 80
    this.story.push(`${cut}${isFull ? ', storage full' : ''}`)
    if (isFull) await page.evaluate(fillStorage)
    if (cut === 'unreached') await context.setOffline(true)
    if (cut === 'unanswered') await services.answer({ path, appcode: this.app, lose: true })
    const acting = act().catch((error: unknown) => {
      // The script in the page ends with it.
      if (cut !== 'reloaded') throw error
    })
    if (cut === 'reloaded') {
      await wait(delay)
      await this.reload()
    }
    await acting
    if (cut === 'unreached') await context.setOffline(false)
    if (cut === 'unanswered') await services.restore(path, this.app)
    if (this.random() < 0.2) {
      this.story.push('then reloaded')
      await this.reload()
    }
    await page.evaluate(freeStorage)
  }

  async reload(): Promise<void> {
    await this.player.page.reload()
    await this.player.ready()
  }

  /** How many requests for a path reached the service and hold this text. */
  async arrived(path: string, text: string): Promise<number> {
    const requests = await this.player.services.requests(path)
    return requests.filter(({ query, form }) => JSON.stringify({ query, form }).includes(text)).length
  }
}

declare const vl: { login: { userSession: { doLogin(details: object): Promise<void> } } }

export async function logIn({ player: { page } }: Unlucky): Promise<void> {
  await page.evaluate(() =>
    vl.login.userSession.doLogin({ username: 'ann@wrenfold.example', password: 'teacake' }),
  )
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.endsWith('_userAddresses')))
}
