import { whileBlocked } from '../core/blocked.ts'
import { alerts } from './alerts.ts'

/**
 * Waits for the code of a screen that is fetched at its first use. Undefined when it could not be had: the user has been
 * told.
 *
 *     const screen = await fetchScreen(import('./addressPicker.ts'))
 *     screen?.openPicker()
 */
export async function fetchScreen<T>(code: Promise<T>): Promise<T | undefined> {
  try {
    return await whileBlocked(code)
  } catch (error) {
    console.warn('A screen could not be loaded', error)
    alerts.alertConnectionError()
    return undefined
  }
}
