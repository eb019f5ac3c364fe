import { local } from '../core/local.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { hasError, jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'

/** Time in ms for an answer. The start of the app waits for the first ones. */
export const patience = 10_000
/** The same for a change: when the app gives up on it, it may be made twice. */
const patienceForChanges = 60_000

/** The lists in a request that change something. */
const changes = ['replace', 'sync', 'complete', 'add', 'remove']

/** Asks the fitness service. Undefined when no answer came that can be read; see `isRefusal` for the others. */
export async function askFitness(
  endpoint: 'fitnessTraining' | 'fitnessDiet',
  form: Record<string, unknown>,
): Promise<object | undefined> {
  const address = `${settings.fitnessTracker_url}api/${endpoint}`
  const isChange = changes.some((name) => Array.isArray(form[name]) && form[name].length > 0)
  const timeout = isChange ? patienceForChanges : patience
  const answer = jsonOf(await request(address, { form, timeout }))
  return typeof answer === 'object' && answer !== null ? answer : undefined
}

/** The login of the tab, as every request carries it. */
export function credentials(): { u: string | null; p: string | null } {
  return { u: local.getItem('login_user'), p: protectedStore.getItem('login_password') }
}

/** The service says "error" in any way when it refuses a request. */
export function isRefusal(answer: unknown): answer is { error: unknown } {
  return hasError(answer)
}

/** In place of data that could not be had. */
export const noData = { error: 'no data' }

const firstPause = 5000
const longestPause = 300_000

/** Tries again what got no answer: every few seconds for a minute, then less and less often. */
export class Retries {
  private readonly act: () => void
  private timer: ReturnType<typeof setTimeout> | undefined
  private count = 0

  constructor(act: () => void) {
    this.act = act
  }

  /** Plans the next try, unless there is one. */
  plan(): void {
    this.timer ??= setTimeout(
      () => {
        this.timer = undefined
        this.act()
      },
      Math.min(firstPause * 2 ** Math.max(0, this.count++ - 11), longestPause),
    )
  }

  /** Calls off the next try. */
  cancel(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }

  /** The service has answered. */
  end(): void {
    this.cancel()
    this.count = 0
  }
}
