import { patience, request, type Reply, type RequestOptions } from '../core/request.ts'
import { unanswered, type Once } from './unanswered.ts'
import { whileMasked } from './whileMasked.ts'

/**
 * A request that the app waits for, below a mask with this text.
 *
 *     const reply = await waitingRequest(address, { form }, 'Please wait...')
 *
 * With `once`, what may have arrived already is sent again only if the user wants it. If not, the reply has `ended` as
 * "aborted", and there is nothing to tell.
 */
export function waitingRequest(
  address: string,
  options: RequestOptions,
  msg: string,
  once?: Once,
): Promise<Reply> {
  const send = () => whileMasked(request(address, { timeout: patience, ...options }), { msg })
  return once ? unanswered.send(once, send) : send()
}
