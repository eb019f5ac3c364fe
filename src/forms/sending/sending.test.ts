import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { local } from '../../core/local.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import { openForm, type FieldDefinition, type FormOptions } from '../index.ts'
import { pictures } from '../photos.ts'
import { required } from './required.ts'

/** The answers by file name; what has none can't be reached. */
let answers: Record<string, string | Response>
let sent: { file: string; values: Record<string, string> }[]

beforeEach(async () => {
  vi.useFakeTimers()
  settings.serviceURL = 'https://builder.test/'
  answers = {}
  sent = []
  sessionStorage.clear()
  vi.stubGlobal('fetch', (address: string, { body }: RequestInit) => {
    const file = new URL(address).pathname.slice(1)
    sent.push({ file, values: Object.fromEntries(body as URLSearchParams) })
    const answer = answers[file]
    if (answer === undefined) return Promise.reject(new Error('offline'))
    return Promise.resolve(typeof answer === 'string' ? new Response(answer) : answer)
  })
  await startTestApp([])
})
afterEach(() => vi.useRealTimers())

const tab = { tab_id: '8', name: 'form', label: 'Order', tab_parent_id: '0' }
const name: FieldDefinition = { type: 'input', name: 'name', title: 'Name' }

function open(fields: FieldDefinition[], options: FormOptions = {}) {
  const form = openForm('Order', { tab, fields: Object.fromEntries(fields.entries()), ...options })
  return {
    form,
    tap: (title: string) =>
      [...form.panel.el.querySelectorAll('button')].find((one) => one.textContent.includes(title))?.click(),
  }
}

/** Waits for the message in front, takes it away, and gives its texts. */
async function message(): Promise<string> {
  await vi.advanceTimersByTimeAsync(10)
  const box = [...document.querySelectorAll<HTMLElement>('.x-messagebox')].at(-1)
  const parts = [...(box?.querySelectorAll('.x-messagebox-title, .x-messagebox-message') ?? [])]
  const icon = box?.querySelector('.x-messagebox-icon')?.className.split(' ').at(-1)
  box?.querySelector('button')?.click()
  await vi.advanceTimersByTimeAsync(600)
  return [...parts.map((part) => part.textContent.trim()), icon].filter(Boolean).join('; ')
}

const record = (status: string, more = {}) => JSON.stringify([{ form_submit_status: status, ...more }])
const failure = (text: string) => new Response(text, { status: 500 })
const formAnswers: [title: string, answer: string | Response | undefined, shown: string, keeps: boolean][] = [
  ['a success', record('success', { form_submit_message: 'Thanks' }), 'Success; Thanks', false],
  ['an icon', record('success', { form_submit_icon: 'images/success.png' }), 'Success; successIco', false],
  ['a refusal', record('sorry', { form_submit_message: 'Full' }), 'Sorry; Full', true],
  ['a refusal without its list', '{"form_submit_status":"sorry"}', 'Sorry', true],
  ['plain text', 'ok', 'Success; Submitted.', true],
  ['nothing', '', '', true],
  ['a failure with a record', failure(record('closed')), 'closed', true],
  ['a failure in plain text', failure('Gone'), 'Error; Gone', true],
  ['an empty failure', failure(''), 'Request Error; Sorry, there was a problem', true],
  ['a refusal in other words', '{"error":"Full"}', 'Request Error; Sorry, there was a problem', true],
  ['a web page', '<!DOCTYPE html><h1>Welcome to our hotel', 'Connection Error; Could not complete', true],
  ['a failure with a web page', failure('<html>502'), 'Connection Error; Could not complete', true],
  ['no answer', undefined, 'Connection Error; Could not complete your request.', true],
]
test.each(formAnswers)('%s is told, and only a success empties the form', async (_, answer, shown, keeps) => {
  if (answer !== undefined) answers['sendForm.php'] = answer
  const { form, tap } = open([name, { type: 'submitButton', title: 'Send' }])
  form.getField('name')?.setValue('Ann')
  tap('Send')
  expect(await message()).toMatch(shown && new RegExp(`^${shown}`))
  expect(form.getData().name).toBe(keeps ? 'Ann' : '')
  expect(sent[0]?.values).toMatchObject({ name: 'Ann', tab_id: '8', user_id: '', device_uuid: 'dev' })
})

test('a form whose answer got lost is sent a second time only if the user wants it', async () => {
  const { form, tap } = open([name, { type: 'submitButton', title: 'Send' }])
  form.getField('name')?.setValue('Ann')
  tap('Send')
  expect(await message()).toContain('Connection Error')
  answers['sendForm.php'] = 'ok'
  tap('Send')
  // The first button of the question is "no".
  expect(await message()).toContain('Send Again?')
  expect([sent.length, form.getData().name, await message()]).toEqual([1, 'Ann', ''])
  expect(JSON.stringify(localStorage)).not.toContain('Ann')
  form.getField('name')?.setValue('Bill')
  tap('Send')
  expect(await message()).toContain('Submitted.')
})

test('a form whose photo got lost is sent without it only if the user wants it', async () => {
  local.keep('AF_photo_count', 10)
  const photo = { type: 'image', name: 'photo', title: 'Photo' }
  const rooms = { type: 'subform', name: 'Rooms', title: 'Rooms' }
  const data = { photo: 'WEBAPP#IMAGE#ID#8', Rooms: [{ item: { photo: 'WEBAPP#IMAGE#ID#9' } }] }
  const { tap } = open([photo, rooms, { type: 'submitButton', title: 'Send' }], { data })
  pictures[data.photo] = 'eight'
  tap('Send')
  // The first button of the question is "no".
  expect(await message()).toContain('Photo Missing')
  expect(sent).toEqual([])
  pictures['WEBAPP#IMAGE#ID#9'] = 'nine'
  tap('Send')
  await message()
  expect(sent).toMatchObject([{ values: { photo: 'eight' } }])
})

test('a text that stands for no photo of this app is sent as none', async () => {
  const fields = [
    { type: 'image', name: 'photo', title: 'Photo' },
    { type: 'submitButton', title: 'Send' },
  ]
  open(fields, { data: { photo: 'WEBAPP#IMAGE#ID#70' } }).tap('Send')
  await message()
  expect(sent).toMatchObject([{ values: { photo: '' } }])
})

test('a form is sent once at a time, whichever of its buttons is tapped', async () => {
  const submitFn = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, 100)))
  const buttons = ['One', 'Two'].map((title) => ({ type: 'submitButton', title }))
  const { tap } = open([name, ...buttons], { submitFn })
  for (const title of ['One', 'Two', 'One']) tap(title)
  await vi.advanceTimersByTimeAsync(200)
  expect(submitFn).toHaveBeenCalledOnce()
  tap('Two')
  await vi.advanceTimersByTimeAsync(200)
  expect(submitFn).toHaveBeenCalledTimes(2)
})

const box = (member: string, req = false) => ({ type: 'check', name: member, title: member, req })
const needed: [title: string, field: FieldDefinition, missing: string | undefined][] = [
  ['an empty text', { ...name, req: true }, 'Name*'],
  ['an unticked box', { type: 'check', name: 'terms', title: 'Terms', req: true }, 'Terms*'],
  [
    'no radio button',
    { type: 'radioGroup', name: 'size', title: 'Size', req: true, child: [box('s')] },
    'Size*',
  ],
  [
    'no box of a group',
    { type: 'checkGroup', name: 'x', title: 'Days', req: true, child: [box('mo')] },
    'Days*',
  ],
  [
    'a box of a group that must be ticked',
    { type: 'checkGroup', name: 'x', title: 'Days', req: true, child: [box('mo'), box('tu', true)] },
    'tu',
  ],
  ['a field out of sight', { ...name, req: true, hidden: 'true' }, undefined],
  ['a field that may be empty', name, undefined],
]
test.each(needed)('%s', async (_, field, missing) => {
  const { form } = open([field])
  expect(required.isComplete(form)).toBe(missing === undefined)
  expect(await message()).toBe(missing ? `Required Field; "${missing}" must be completed to continue.` : '')
})

const api = { url: 'https://tables.test/book', params: { guest: { type: 'field', value: 'name' } } }
const ok = { path: 'table', condition: 'value == 5' }
const inMessages = (value: unknown) => ({
  ...ok,
  action: 'messageCentre',
  message: { full: { type: 'fixed', value } },
})
const serviceAnswers: [answer: string | undefined, shown: string, files: string[], rule?: typeof ok][] = [
  ['{"table":4}', 'Success; Submitted.', ['book', 'sendForm.php']],
  ['{"table":5}', 'Success; Submitted.', ['book', 'sendForm.php'], ok],
  ['{"table":5}', 'Success; Submitted.', ['book', 'sendForm.php'], inMessages('')],
  ['{"table":5}', 'Success; Submitted.', ['book', 'sendForm.php'], inMessages(5)],
  ['{"table":5}', '', ['book', 'sendForm.php'], inMessages('See you at eight.')],
  [
    'rubbish',
    'Request Error; Sorry, there was a problem completing your request. Please try again. [108]',
    ['book'],
  ],
  [
    undefined,
    'Connection Error; Could not complete your request. Please check your connection and try again. [144]',
    ['book'],
  ],
]
test.each(serviceAnswers)('a service that answers %s', async (answer, shown, files, success) => {
  if (answer) answers.book = answer
  state.messageCentre_is_in_app = true
  const { form, tap } = open([
    { ...name, req: true },
    { type: 'submitButtonAPI', title: 'Book', option: { api: { ...api, response: success && { success } } } },
  ])
  tap('Book')
  expect(await message()).toContain('Required Field')
  form.getField('name')?.setValue('Ann')
  tap('Book')
  expect(await message()).toBe(shown)
  expect(sent.map(({ file }) => file)).toEqual(files)
  expect(sent[0]?.values).toEqual({ guest: 'Ann' })
  // The business gets the form as well, without another word.
  expect(await message()).toBe('')
})
