import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SmsPlugin } from '../bridge/phone.ts'
import { settings } from '../core/settings.ts'
import { startTestApp } from '../shell/testApp.fixture.ts'
import { alerts } from '../ui/alerts.ts'
import { emailComposer, type EmailOptions } from './email.ts'
import { smsComposer, type SmsOptions } from './sms.ts'

const page = globalThis as { plugins?: object }
let told: string[]

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 19) })
  settings.serviceURL = 'https://builder.test/'
  await startTestApp([])
  told = []
  vi.spyOn(alerts, 'MessageBox').mockImplementation(function (
    this: object,
    { title, message, callback } = {},
  ) {
    told.push(`${title}: ${message}`)
    callback?.('ok')
    return this as never
  })
})
afterEach(() => {
  delete page.plugins
  vi.useRealTimers()
})

const editor = () => document.querySelector<HTMLElement>('.composer_box:not(.x-hidden-display)')
const field = (name: string) => editor()?.querySelector<HTMLInputElement>(`[name=${name}]`)
function fill(name: string, text: string) {
  const input = field(name)
  if (input) input.value = text
}
async function send() {
  editor()?.querySelector<HTMLElement>('.saveButton')?.click()
  await vi.advanceTimersByTimeAsync(10)
}

const data = {
  content: { cake: 'Rye' },
  type: 'form_pdf',
  filename: 'Order [date], [date].pdf',
  tab_id: 'more',
}

test('an e-mail that failed comes back with all its texts, and its recipient is offered again', async () => {
  const post = vi.fn<typeof fetch>(() => Promise.reject(new Error('offline')))
  vi.stubGlobal('fetch', post)
  const callback = vi.fn()
  const ready: (() => void)[] = []
  const promise = { done: (step: () => void) => void ready.push(step) }
  await emailComposer.compose({ subject: 'Cake', data, callback, promise })
  fill('to', 'ann')
  await send()
  expect(told.splice(0)).toEqual(['Error: Please supply a valid recipient email address'])
  fill('to', 'ann@x.example')
  await send()
  expect([editor(), post.mock.calls]).toEqual([null, []])
  // The pictures are there.
  ready.forEach((step) => step())
  await vi.advanceTimersByTimeAsync(10)
  expect(told.splice(0)[0]).toMatch(/^Connection Error: .* \[240\]$/)
  expect(field('to')?.value).toBe('ann@x.example')

  // It may have arrived.
  post.mockClear()
  post.mockResolvedValue(Response.json({ success: 'Sent' }))
  for (const answer of ['no', 'yes']) {
    await send()
    ready.forEach((step) => step())
    await vi.advanceTimersByTimeAsync(10)
    const buttons = [...document.querySelectorAll<HTMLElement>('.x-messagebox button')]
    expect([post.mock.calls, field('to')]).toEqual([[], undefined])
    buttons.find(({ textContent }) => textContent.trim().toLowerCase() === answer)?.click()
    await vi.advanceTimersByTimeAsync(600)
  }
  expect([told, editor()]).toEqual([['Success: Sent'], null])
  expect(callback).toHaveBeenCalledOnce()
  expect(Object.fromEntries(post.mock.lastCall?.[1]?.body as URLSearchParams)).toMatchObject({
    'content[cake]': 'Rye',
    filename: 'Order 19-12-26, [date].pdf',
    tab_id: '0',
    'email[to]': 'ann@x.example',
    'email[subject]': 'Cake',
    app_code: settings.appcode,
  })
  await emailComposer.compose({})
  expect(field('to')?.value).toBe('ann@x.example')
})

const ways: [options: EmailOptions, fields: string[]][] = [
  [{ autoSend: 'false' }, ['to', 'subject', 'message']],
  [{ editEmail: false }, ['subject', 'message']],
  [{ autoSend: true }, []],
  [{ editEmail: false, editSubject: 0, editMessage: '' }, []],
]
test.each(ways)('an e-mail with %j lets %j be edited', async (options, fields) => {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('rubbish')))
  await emailComposer.compose({ to: 'bill@x.example', ...options })
  const shown = [...document.querySelectorAll('.composer_box [name]')].map((one) => one.getAttribute('name'))
  expect(shown).toEqual(fields)
  // What goes at once says how it ended.
  expect(told.map((text) => text.slice(-5))).toEqual(fields.length > 0 ? [] : ['[144]'])
})

test('a refused e-mail is not told as sent', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ success: null, error: 'No such address' })))
  await emailComposer.compose({ to: 'bill@x.example', autoSend: true })
  expect(told).toEqual(['Error: No such address'])
})

test('an e-mail without a recipient is refused, however the owner left it out', async () => {
  for (const to of [null, '']) await emailComposer.compose({ to, autoSend: true } as EmailOptions)
  expect(told).toEqual(Array(2).fill('Error: Please supply a valid recipient email address'))
})

const plugin = (result: number) => {
  const sendSms = vi.fn<SmsPlugin['send']>((_numbers, _message, ended) => ended(result))
  return { send: sendSms }
}
const refusals: [options: SmsOptions, result: number, text: string | undefined][] = [
  [{ send: { numbers: '1' } }, -1, undefined],
  [{ send: { message: 'Hi' } }, -2, 'SMS not sent: One or more recipients are required.'],
  [{ send: { numbers: '1', message: '' } }, -3, 'SMS not sent: The message cannot be empty'],
]
test.each(refusals)('%j is refused', ({ send: message = {} }, result, text) => {
  page.plugins = { smsSender: plugin(1) }
  expect(new smsComposer.TextMessage().send(message || {})).toBe(result)
  expect(told).toEqual(text ? [text] : [])
})

test('a text message goes through the composer of the phone, or else through ours', async () => {
  const callback = vi.fn()
  const composer = plugin(0)
  page.plugins = { smsComposer: composer, smsSender: plugin(1) }
  smsComposer.compose({ editor: { numbers: '', message: 'Hi' }, callback })
  expect([editor(), callback.mock.calls, told]).toEqual([null, [[0]], []])

  const sender = plugin(1)
  page.plugins = { smsSender: sender }
  smsComposer.compose({ editor: { numbers: '', message: 'Hi' } })
  await send()
  expect(told.splice(0)).toEqual(['SMS not sent: One or more recipients are required.'])
  fill('numbers', '1,2')
  await send()
  expect(sender.send.mock.lastCall?.slice(0, 2)).toEqual(['1,2', 'Hi'])
  expect([told, editor()]).toEqual([['Success: Message Sent'], null])
})
