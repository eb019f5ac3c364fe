import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import type { Reply } from '../core/request.ts'
import { messageBox } from '../screen/messageBox.ts'
import { unanswered, type Once } from './unanswered.ts'

const order = (...content: string[]): Once => ({ key: 'orders', content, name: 'your order' })
const ok: Reply = { ended: 'answer', status: 200, text: 'Thank you' }

let answer: 'yes' | 'no'
let asked: number
const send = (once: Once, reply: Reply) => unanswered.send(once, () => Promise.resolve(reply))

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  answer = 'no'
  asked = 0
  vi.spyOn(messageBox, 'confirm').mockImplementation((_, __, callback) => {
    asked++
    callback(answer)
    return undefined as never
  })
})

test.each<[Reply, number]>([
  [ok, 0],
  [{ ended: 'error', status: 404, text: '' }, 0],
  [{ ended: 'error', status: 502, text: '' }, 1],
  [{ ended: 'answer', status: 200, text: '<!doctype html><title>Hotel</title>' }, 1],
  [{ ended: 'timeout' }, 1],
  [{ ended: 'offline' }, 1],
])('after %j the same is asked about %i times', async (reply, questions) => {
  await send(order('soup'), reply)
  expect((await send(order('soup'), ok)).ended).toBe(questions ? 'aborted' : 'answer')
  expect(asked).toBe(questions)
})

test('what a phone without any connection has kept is sent unasked, unless an earlier try may have arrived', async () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await send(order('soup'), { ended: 'offline' })
  await send(order('soup'), { ended: 'timeout' })
  expect(asked).toBe(0)
  answer = 'yes'
  await send(order('soup'), { ended: 'offline' })
  isOnline.mockReturnValue(true)
  await send(order('soup'), ok)
  expect(asked).toBe(2)
})

test('each of several is remembered until an answer, for a day', async () => {
  await send(order('soup', 'tea'), { ended: 'timeout' })
  await send(order('cake'), { ended: 'timeout' })
  // With something more it still has the soup.
  await send(order('soup', 'pie'), ok)
  await send({ ...order('pie'), isHarmless: true }, { ended: 'timeout' })
  await send(order('pie'), ok)
  expect(asked).toBe(1)
  answer = 'yes'
  await send(order('soup', 'pie'), ok)
  await send(order('soup'), ok)
  expect(asked).toBe(2)
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 25 * 60 * 60_000)
  await send(order('cake'), ok)
  expect(asked).toBe(2)
  vi.mocked(Date.now).mockRestore()
  expect(local.getItem('orders')).toBeNull()
})
