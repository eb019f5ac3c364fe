import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'

/** Time in ms for an answer. The start of the app waits for the first ones. */
const patience = 10_000

/** Asks the fitness service. Undefined when no answer came that can be read; see `isRefusal` for the others. */
export async function askFitness(
  endpoint: 'fitnessTraining' | 'fitnessDiet',
  form: Record<string, unknown>,
): Promise<object | undefined> {
  const address = `${settings.fitnessTracker_url}api/${endpoint}`
  const answer = jsonOf(await request(address, { form, timeout: patience }))
  return typeof answer === 'object' && answer !== null ? answer : undefined
}

/** The login of the tab, as every request carries it. */
export function credentials(): { u: string | null; p: string | null } {
  return { u: local.getItem('login_user'), p: protectedStore.getItem('login_password') }
}

/** The service says "error" in any way when it refuses a request. */
export function isRefusal(answer: unknown): answer is { error: unknown } {
  return isRecord(answer) && 'error' in answer
}
