import { expect, test, vi } from 'vitest'
import { openTestApp, page } from '../shell/testApp.fixture.ts'
import { feature } from './feature.ts'

test('a message like the one before is sent again when it has not arrived', async () => {
  vi.useFakeTimers()
  const arrived: string[] = []
  let isOnline = true
  vi.stubGlobal('fetch', (address: string) => {
    if (!isOnline) return Promise.reject(new Error('offline'))
    const { user_message: text, last_message_id: last } = Object.fromEntries(new URL(address).searchParams)
    if (text) arrived.push(text)
    // The business has written at the same time.
    const all = [
      { message_id: '4', message_body: 'Good morning', message_type: 'adminMessage' },
      { message_id: '5', message_body: 'Hello?', message_type: 'userMessage' },
    ].slice(0, 2 * arrived.length)
    const messages = all.filter(({ message_id }) => Number(message_id) > Number(last))
    return Promise.resolve(
      new Response(JSON.stringify(text ? { last_message_id: '5', messages: [] } : { messages })),
    )
  })
  const app = await openTestApp([page('1'), page('2', { name: 'messageCentre' })], { features: [feature] })
  app.setActiveItem(1)
  await vi.advanceTimersByTimeAsync(100)
  const field = app.el.querySelector('textarea')!
  const send = async () => {
    app.el.querySelector<HTMLElement>('.message_send')!.click()
    await vi.advanceTimersByTimeAsync(1000)
  }
  field.value = 'Hello?'
  await send()
  isOnline = false
  field.value = 'Hello?'
  await send()
  expect(field.value).toBe('Hello?')
  isOnline = true
  await send()
  expect(field.value).toBe('')
  expect(arrived).toEqual(['Hello?', 'Hello?'])
  app.setActiveItem(0)
  vi.useRealTimers()
})
