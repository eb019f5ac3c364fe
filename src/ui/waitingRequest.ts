import { whileBlocked } from '../core/blocked.ts'
import { request, type Reply, type RequestOptions } from '../core/request.ts'
import { mask } from './mask.ts'

/** The app waits for a service, but not for ever. */
const patience = 30_000

/**
 * A request that the app waits for, below a mask with this text.
 *
 *     const reply = await waitingRequest(address, { form }, 'Please wait...')
 */
export async function waitingRequest(address: string, options: RequestOptions, msg: string): Promise<Reply> {
  mask.show({ msg })
  const reply = await whileBlocked(request(address, { timeout: patience, ...options }))
  mask.hide()
  return reply
}
