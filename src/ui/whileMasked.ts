import { whileBlocked } from '../core/blocked.ts'
import { mask, type LoadingOptions } from './mask.ts'

let running = 0

/**
 * Waits for work that the user has asked for, below the page's mask: a second tap must not start it again. Any number may
 * run at once; the mask goes with the last of them.
 */
export async function whileMasked<T>(work: Promise<T>, options?: LoadingOptions): Promise<T> {
  running++
  mask.show(options)
  try {
    return await whileBlocked(work)
  } finally {
    if (--running === 0) mask.hide()
  }
}
