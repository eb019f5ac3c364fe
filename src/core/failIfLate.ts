import { within } from './countdown.ts'
import { patience } from './request.ts'

/** Lets the work fail that is not done after a time in ms. */
export function failIfLate<T>(work: Promise<T>, what: string, time = patience): Promise<T> {
  return within(time, work, () => {
    throw new Error(`${what} did not come in time`)
  })
}
