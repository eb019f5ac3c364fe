import { isRecord } from '../core/isRecord.ts'
import { patience, request, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'

/** Asks the shop service. The feeds of a whole app take the appcode in the address, the others in the form or not at all. */
export function askShop(
  feed: string,
  form: Record<string, unknown> = {},
  query: Record<string, unknown> = {},
): Promise<Reply> {
  const address = settings.shopping_url + feed + settings.shopping_url_ext
  return request(address, { form, query, timeout: patience })
}

/** The `Record` of an answer, when it is a list. */
export function listIn<T>(answer: unknown): T[] | undefined {
  return isRecord(answer) && Array.isArray(answer.Record) ? (answer.Record as T[]) : undefined
}
