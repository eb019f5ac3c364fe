import { failIfLate } from '../core/failIfLate.ts'
import { lateCode } from '../core/lateCode.ts'
import type { TemplateResult } from 'lit-html'
import { messageBox } from '../screen/messageBox.ts'
import { alerts } from './alerts.ts'
import { stateView } from './stateView.ts'
import { whileMasked } from './whileMasked.ts'

/**
 * Waits for the code of a screen that is fetched at its first use, below the mask. Undefined when it could not be had: the
 * user has been told.
 *
 *     const screen = await fetchScreen(import('./addressPicker.ts'))
 *     screen?.openPicker()
 */
export async function fetchScreen<T>(code: Promise<T>): Promise<T | undefined> {
  try {
    return await whileMasked(failIfLate(code, 'The code'))
  } catch (error) {
    console.warn('A screen could not be loaded', error)
    tellOfMissingCode()
    return undefined
  }
}

/**
 * Waits for the code of a part that a page shows by itself, such as a map: `show` puts a ring in its place, and after a
 * failure the way to try again. Whoever takes that is told when it is no use.
 *
 *     const { PlaceMap } = await fetchPart(() => import('./placeMap.ts'), (view) => this.setContent(view))
 */
export async function fetchPart<T>(load: () => Promise<T>, show: (view: TemplateResult) => void): Promise<T> {
  show(stateView('loading'))
  let part = await load().catch((error: unknown) => {
    console.warn('A part of a page could not be loaded', error)
    return undefined
  })
  while (!part) {
    await new Promise<void>((retry) => show(stateView('failed', { retry })))
    part = await fetchScreen(load())
  }
  return part
}

/** Says that code could not be had. Where trying again is no use, the page loads anew and comes back to the same tab. */
export function tellOfMissingCode(): void {
  if (!lateCode.needsReload) {
    alerts.alertConnectionError()
    return
  }
  messageBox.confirm('Refresh Required', 'The app must refresh to complete the update.', (answer) => {
    if (answer === 'yes') location.reload()
  })
}
