import { expect, test, vi } from 'vitest'
import { openTestApp, page } from '../shell/testApp.fixture.ts'
import { feature } from './feature.ts'

test('a message in the words of an older one is sent again when it has not arrived', async () => {
  vi.useFakeTimers()
  const thread: { message_id: string; message_body: string; message_type: string }[] = []
  const write = (message_body: string, message_type: string) =>
    thread.push({ message_id: String(thread.length + 2), message_body, message_type })
  // From another phone: this one has never read it.
  write('Hello?', 'userMessage')
  let isOnline = false
  vi.stubGlobal('fetch', (address: string) => {
    if (!isOnline) return Promise.reject(new Error('offline'))
    const { user_message: text, last_message_id: last } = Object.fromEntries(new URL(address).searchParams)
    const messages = thread.filter(({ message_id }) => Number(message_id) > Number(last))
    if (!text) return Promise.resolve(Response.json({ messages }))
    // The business has written at the same time.
    write('Good morning', 'adminMessage')
    write(text, 'userMessage')
    return Promise.resolve(Response.json({ last_message_id: thread.at(-1)?.message_id, messages: [] }))
  })
  const app = await openTestApp([page('1'), page('2', { name: 'messageCentre' })], { features: [feature] })
  app.setActiveItem(1)
  await vi.advanceTimersByTimeAsync(100)
  const field = app.el.querySelector('textarea')!
  const send = async () => {
    app.el.querySelector<HTMLElement>('.message_send')!.click()
    await vi.advanceTimersByTimeAsync(1000)
  }
  for (const count of [2, 3]) {
    isOnline = false
    field.value = 'Hello?'
    await send()
    expect(field.value).toBe('Hello?')
    isOnline = true
    await send()
    expect(field.value).toBe('')
    expect(thread.filter(({ message_body }) => message_body === 'Hello?')).toHaveLength(count)
  }

  isOnline = false
  await vi.advanceTimersByTimeAsync(60_000)
  write('See you tomorrow', 'adminMessage')
  isOnline = true
  // The connection has come back.
  window.dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(100)
  expect(app.el.textContent).toContain('See you tomorrow')
  app.setActiveItem(0)
  vi.useRealTimers()
})
