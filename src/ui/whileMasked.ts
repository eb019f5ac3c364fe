import { whileBlocked } from '../core/blocked.ts'
import { mask, type LoadingOptions } from './mask.ts'

/** Waits for work that the user has asked for, below the page's mask: a second tap must not start it again. */
export async function whileMasked<T>(work: Promise<T>, options?: LoadingOptions): Promise<T> {
  mask.show(options)
  try {
    return await whileBlocked(work)
  } finally {
    mask.hide()
  }
}
