import { beforeEach, expect, test, vi } from 'vitest'
import { deviceStore } from '../core/deviceStore.ts'
import { local } from '../core/local.ts'
import { threads, type MessageReply } from './threads.ts'
import type { MessageCentreMessage } from './types.ts'

const message = (
  id: string | number,
  body = `Message ${id}`,
  side = 'adminMessage',
): MessageCentreMessage => ({
  message_id: id,
  message_body: body,
  message_type: side,
  message_attachment: 'null',
})

const ask = (sent = '') => threads.ask('a', sent, 'userMessage')
const exchange = (reply: MessageReply, sent = '') => threads.take('a', ask(sent), reply)
const stored = () => threads.read('a').map(({ message_id: id, message_body: body }) => `${id} ${body}`)

beforeEach(() => localStorage.clear())

test('the first answer begins a thread, and each later one goes on with it', () => {
  expect(ask().lastId).toBeUndefined()
  exchange({ messages: [message('1'), message('2', 'undefined'), message('3'), message('4')] })
  expect(stored()).toEqual(['3 Message 3', '4 Message 4'])
  expect(local.getItem('last_message_id')).toBe('1')
  expect(ask().lastId).toBe('4')

  exchange({ last_message_id: '5', messages: [message('9', 'beside it')] }, 'Hello')
  exchange({ messages: [] }, 'Anybody?')
  exchange({ messages: [message('1', 'undefined')] })
  expect(stored().slice(2)).toEqual(['5 Hello', '6 Anybody?', '1 undefined'])
  expect(threads.read('a')[2]).toMatchObject({ message_type: 'userMessage' })
  expect(threads.ask('b', '', 'userMessage').lastId).toBe(1)
})

test.each([{ last_message_id: '1' }, { messages: [] }])('a thread that begins with %j shows all', (reply) => {
  exchange(reply, 'Hello')
  expect(String(ask().lastId)).toBe('1')
  exchange({ messages: [message('2')] })
  for (const text of ['One', 'Two', 'Two']) exchange({ messages: [] }, text)
  exchange({ messages: [message('6')] })
  const shown = threads.shown('a').map(({ message_body: body }) => body)
  expect(shown).toEqual(['Hello', 'Message 2', 'One', 'Two', 'Two', 'Message 6'])
})

test('a first message is there once, also when the service tells it again', () => {
  exchange({ messages: [] }, 'Hello')
  exchange({ messages: [message('2', 'Hello', 'userMessage'), message('3')] })
  expect(stored()).toEqual(['2 Hello', '3 Message 3'])
})

test('the first answer in a second thread is shown, though its id is that of the question', () => {
  exchange({ messages: [message('5')] })
  threads.take('b', threads.ask('b', 'Hello', 'userMessage'), { last_message_id: '1' })
  threads.take('b', threads.ask('b', '', 'userMessage'), { messages: [message('2')] })
  const [question, ...others] = threads.shown('b')
  expect([question, ...others].map((one) => one?.message_body)).toEqual(['Hello', 'Message 2'])
  threads.remove('b', question!)
  expect(threads.shown('b')).toEqual(others)
})

test('answers that cross bring each message once, and never take the thread back', () => {
  exchange({ messages: [message('5')] })
  const poll = ask()
  const sent = ask('Hello')
  const hello = message('7', 'Hello', 'userMessage')
  threads.take('a', sent, { messages: [message('6'), hello] })
  threads.take('a', poll, { messages: [message('6')] })
  expect(stored()).toEqual(['5 Message 5', '6 Message 6', '7 Hello'])
  expect(ask().lastId).toBe('7')
})

test('a poll that a sent message has overtaken does not bring it again', () => {
  exchange({ messages: [message('5')] })
  const poll = ask()
  exchange({ last_message_id: '9' }, 'Hello')
  threads.take('a', poll, { messages: [message('9', 'Hello', 'userMessage')] })
  expect(stored()).toEqual(['5 Message 5', '9 Hello'])
})

test('a message that has overtaken the first answer stands below what was there before', () => {
  const first = ask()
  exchange({ last_message_id: '9' }, 'Hello')
  threads.take('a', first, { messages: [message('5'), message('7')] })
  expect(stored()).toEqual(['5 Message 5', '7 Message 7', '9 Hello'])
})

test('a message of digits stays a text, whatever the service makes of it', () => {
  exchange({ messages: [{ ...message('5'), message_body: 42 as unknown as string }] })
  expect(threads.read('a')).toEqual([message('5', '42')])
})

test('a thread of local messages counts down, and asks for all that the service has', () => {
  for (const text of ['One', 'Two']) threads.add('a', message(threads.nextLocalId(), text))
  expect(stored()).toEqual(['-1 One', '-2 Two'])
  expect(ask().lastId).toBe(-2)
  exchange({ messages: [message('1')] })
  expect(stored()).toHaveLength(3)
})

test('the last twenty are shown, without repeated and deleted ones', () => {
  exchange({ messages: Array.from({ length: 25 }, (_, position) => message(position + 2)) })
  expect(threads.shown('a').map(({ message_id: id }) => id)).toEqual(
    Array.from({ length: 20 }, (_, position) => position + 7),
  )
  exchange({ messages: [message('26', 'again')] })
  for (const text of ['One', 'Two']) threads.add('a', message(-1, text))
  threads.remove('a', message(25))
  // Another thread has a message of that id, too.
  threads.remove('b', message(24))
  const last = threads.shown('a').slice(-4)
  expect(last.map(({ message_body: body }) => body)).toEqual(['Message 24', 'Message 26', 'One', 'Two'])
})

test('what an older version has deleted stays away when another thread loses a message of that id', () => {
  exchange({ messages: [message('5'), message('6')] })
  local.setItem('strJSONdeletedMessageIds', '["5"]')
  threads.remove('b', message(5))
  expect(threads.shown('a')).toHaveLength(1)
})

test('messages that could not be stored are asked for again after a restart', () => {
  exchange({ messages: [message('5')] })
  const full = vi.spyOn(deviceStore, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  exchange({ messages: [message('6')] })
  expect(stored()).toHaveLength(2)
  expect(ask().lastId).toBe('6')
  full.mockRestore()
  // A new page has only what was stored.
  const kept = localStorage.getItem(local.storageKey('messages')) ?? ''
  expect(kept).not.toContain('Message 6')
  expect(localStorage.getItem(local.storageKey('last_message_ids'))).toBeNull()
})
