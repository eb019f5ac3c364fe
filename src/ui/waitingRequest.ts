import { patience, request, type Reply, type RequestOptions } from '../core/request.ts'
import { whileMasked } from './whileMasked.ts'

/**
 * A request that the app waits for, below a mask with this text.
 *
 *     const reply = await waitingRequest(address, { form }, 'Please wait...')
 */
export function waitingRequest(address: string, options: RequestOptions, msg: string): Promise<Reply> {
  return whileMasked(request(address, { timeout: patience, ...options }), { msg })
}
