import { countdown } from './countdown.ts'
import { lacksDeviceId, withDeviceId } from './device.ts'
import { isRecord } from './isRecord.ts'
import { json } from './json.ts'

/** How a request ended. Nothing is thrown: every caller says what it does with each ending. */
export type Reply =
  | { ended: 'answer'; status: number; text: string }
  | { ended: 'error'; status: number; text: string }
  | { ended: 'offline' | 'timeout' | 'aborted' }

export interface RequestOptions {
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** Query parameters, in this order; undefined ones are left out. */
  query?: Record<string, unknown>
  /** A form-encoded body; makes the request a POST. */
  form?: Record<string, unknown>
  headers?: Record<string, string>
  /** Never answer from a cache. */
  fresh?: boolean
  /** The longest wait in ms; none by default. */
  timeout?: number
  signal?: AbortSignal
  /** Let the request outlive the page. */
  keepalive?: boolean
}

/** How long people wait for an answer, but not for ever. In ms. */
export const patience = 30_000

/** Headers that every request carries, like the native iOS shell's "cache-control". */
export const defaultHeaders: Record<string, string> = {}

/**
 * One HTTP request, form-encoded as the builder's services expect it.
 *
 *     const reply = await request(`${settings.serviceURL}book.php`, { form: { day, guests } })
 *     if (reply.ended !== 'answer') return alerts.alertConnectionError()
 *     const booking = jsonOf(reply)
 *
 * For an answer that is kept for later there is `keptAnswer`.
 */
export async function request(url: string, options: RequestOptions = {}): Promise<Reply> {
  const { query, form, timeout, signal } = options
  const given = query ? encodeForm(query) : ''
  const sent = {
    address: given ? url + (url.includes('?') ? '&' : '?') + given : url,
    content: form && encodeForm(form),
    headers: { ...defaultHeaders, ...options.headers },
  }
  const { address, content, headers } = lacksDeviceId(sent) ? await withDeviceId(sent) : sent

  const abort = new AbortController()
  let endedBy: 'timeout' | 'aborted' = 'aborted'
  const giveUp = () => {
    endedBy = 'timeout'
    abort.abort()
  }
  const limit = timeout ? countdown(timeout, giveUp) : undefined
  const stop = () => abort.abort()
  if (signal?.aborted) stop()
  signal?.addEventListener('abort', stop)
  try {
    const response = await fetch(address, {
      method: options.method ?? (content === undefined ? 'GET' : 'POST'),
      headers,
      signal: abort.signal,
      ...(content === undefined ? {} : { body: new URLSearchParams(content) }),
      ...(options.fresh ? { cache: 'no-store' as const } : {}),
      ...(options.keepalive ? { keepalive: true } : {}),
    })
    const text = await response.text()
    return { ended: response.ok ? 'answer' : 'error', status: response.status, text }
  } catch {
    return { ended: abort.signal.aborted ? endedBy : 'offline' }
  } finally {
    limit?.stop()
    signal?.removeEventListener('abort', stop)
  }
}

/**
 * Names and values, percent-encoded and joined by "&". Records and lists go in brackets, to any depth: `a[b]=1`,
 * `a[0][b]=1`, `a[]=1`; empty ones send nothing. Null goes as an empty text, undefined not at all.
 */
export function encodeForm(values: Record<string, unknown>): string {
  const pairs: string[] = []
  const add = (name: string, value: unknown): void => {
    if (value === undefined) return
    if (value === null || typeof value !== 'object') {
      // Half an emoji, as a text that was cut may end in, can't be encoded.
      const text = String(value ?? '').replace(/\p{Surrogate}/gu, '\ufffd')
      pairs.push(`${encodeURIComponent(name)}=${encodeURIComponent(text)}`)
      return
    }
    for (const [key, member] of Object.entries(value)) {
      const plain = Array.isArray(value) && (member === null || typeof member !== 'object')
      add(`${name}[${plain ? '' : key}]`, member)
    }
  }
  for (const [name, value] of Object.entries(values)) add(name, value)
  return pairs.join('&')
}

/**
 * The text of an answer, for services that accept with any words. A whole web page is none: a server in trouble sends it, or
 * the login page of a hotel.
 */
export function textOf(reply: Reply): string | undefined {
  const isText = reply.ended === 'answer' && !/^\s*(<!doctype|<html)\b/i.test(reply.text)
  return isText ? reply.text : undefined
}

/** The JSON value of an answer, or undefined when there is none to read. */
export function jsonOf(reply: Reply): unknown {
  if (reply.ended !== 'answer') return undefined
  try {
    return reply.text ? json.parseJsonOrNull(reply.text) : undefined
  } catch {
    return undefined
  }
}

/** Whether an answer tells of an error. Where there is none, services may write null, false or an empty text. */
export function hasError(answer: unknown): boolean {
  return isRecord(answer) && Boolean(answer.error)
}

/** The record in the list of one by which many services answer; undefined when there is none to read. */
export function firstRecordOf(reply: Reply): Record<string, unknown> | undefined {
  const answer = jsonOf(reply)
  const first: unknown = Array.isArray(answer) ? answer[0] : undefined
  return isRecord(first) ? first : undefined
}
