import { patience } from './request.ts'
import { wait } from './wait.ts'

/** Fails after a time in ms, for a race with what may stay silent: `Promise.race([code, tooLate('The code')])`. */
export async function tooLate(what: string, time = patience): Promise<never> {
  await wait(time)
  throw new Error(`${what} did not come in time`)
}
