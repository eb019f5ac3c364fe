import { whileBlocked } from '../core/blocked.ts'
import { mask } from '../ui/mask.ts'

let running = 0

/** Covers the app until the work is done. Several may run at once: the mask goes with the last of them. */
export async function whileMasked<T>(work: Promise<T>): Promise<T> {
  if (running++ === 0) mask.show()
  try {
    return await whileBlocked(work)
  } finally {
    if (--running === 0) mask.hide()
  }
}
