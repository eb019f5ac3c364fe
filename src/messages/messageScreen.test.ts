import { expect, test, vi } from 'vitest'
import { wait } from '../core/wait.ts'
import { openTestApp, page } from '../shell/testApp.fixture.ts'
import { alerts } from '../ui/alerts.ts'
import { feature } from './feature.ts'
import { messageCentre } from './messageCentre.ts'

test('a message in the words of an older one is sent again when it has not arrived', async () => {
  vi.useFakeTimers()
  const thread: { message_id: string; message_body: string; message_type: string }[] = []
  const write = (message_body: string, message_type: string) =>
    thread.push({ message_id: String(thread.length + 2), message_body, message_type })
  // From another phone: this one has never read it.
  write('Hello?', 'userMessage')
  let isOnline = false
  let hanging: Promise<Response> | undefined
  vi.stubGlobal('fetch', (address: string) => {
    if (hanging) return hanging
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

  const news: Record<string, () => unknown> = {
    'Schöne Grüße 😀': () => window.dispatchEvent(new Event('online')),
    // The browser has not noticed that an answer was lost.
    'At nine': () => vi.advanceTimersByTimeAsync(30_000),
  }
  for (const [text, comeBack] of Object.entries(news)) {
    isOnline = false
    await vi.advanceTimersByTimeAsync(60_000)
    write(text, 'adminMessage')
    isOnline = true
    await comeBack()
    await vi.advanceTimersByTimeAsync(100)
    expect(app.el.textContent).toContain(text)
  }

  // A question hangs, and fails when later ones have long been answered.
  let fail = () => {}
  hanging = new Promise((_, reject) => (fail = () => reject(new Error('lost'))))
  await vi.advanceTimersByTimeAsync(5000)
  hanging = undefined
  field.value = 'Thank you'
  await send()
  write('Until then', 'adminMessage')
  fail()
  await vi.advanceTimersByTimeAsync(5000)
  expect(app.el.textContent).toContain('Until then')
  app.setActiveItem(0)
  vi.useRealTimers()
})

test('each message goes out once, however often its page is left while it is on its way', async () => {
  vi.useFakeTimers()
  vi.spyOn(alerts, 'alertConnectionError').mockReturnValue(null as never)
  await openTestApp([page('1')])
  const thread: { message_id: string; message_body: string; message_type: string }[] = []
  /** What the line does: how long a question takes, a message on its way there, and its answer back, in ms. */
  let line = { question: 2000, there: 3000, back: 0, isCut: false }
  vi.stubGlobal('fetch', async (address: string) => {
    const { user_message: text, last_message_id: last } = Object.fromEntries(new URL(address).searchParams)
    const { question, there, back, isCut } = line
    await wait(text ? there : question)
    const messages = thread.filter(({ message_id }) => Number(message_id) > Number(last))
    if (!text) return Response.json({ messages })
    const message_id = String(thread.length + 2)
    thread.push({ message_id, message_body: text, message_type: 'userMessage' })
    await wait(back)
    if (isCut) throw new TypeError()
    return Response.json({ last_message_id: message_id, messages: [] })
  })
  /** Opens the page anew, where what has not arrived stands again, and taps "Send". */
  const send = async (text?: string) => {
    const { el } = messageCentre.showMoreMessageCentre({ ...page('3'), name: 'messageCentre' }, 'Ask Us')
    await vi.advanceTimersByTimeAsync(100)
    if (text) el.querySelector('textarea')!.value = text
    el.querySelector<HTMLElement>('.message_send')!.click()
    await vi.advanceTimersByTimeAsync(100)
  }
  const arrived = async () => {
    await vi.advanceTimersByTimeAsync(20_000)
    return thread.map(({ message_body }) => message_body)
  }
  await send('Come in')
  await send()
  await send()
  expect(await arrived()).toEqual(['Come in'])

  line = { question: 0, there: 3000, back: 0, isCut: true }
  await send('We are open')
  await send()
  line.isCut = false
  await arrived()
  await send()
  expect(await arrived()).toEqual(['Come in', 'We are open'])

  // One after the other, also where the next one is written before the first has arrived.
  const answers = ['Until four', 'Or five', 'No, six']
  for (const text of answers) await send(text)
  await send()
  expect((await arrived()).slice(2)).toEqual(answers)

  // The thread shows the first before its answer has come: the second is meant.
  line = { question: 0, there: 0, back: 3000, isCut: false }
  await send('Hello?')
  await send('Hello?')
  expect((await arrived()).slice(5)).toEqual(['Hello?', 'Hello?'])

  // The answer to the first comes while the second is on its way, and that gets none.
  await send('Anybody?')
  line = { question: 0, there: 0, back: 6000, isCut: true }
  await send('Well')
  await arrived()
  await send()
  expect((await arrived()).slice(7)).toEqual(['Anybody?', 'Well'])

  // A slow question whether the first has arrived ends while the second is on its way.
  await send('One')
  await arrived()
  line = { question: 8000, there: 9000, back: 0, isCut: false }
  await send()
  line.question = 0
  await send('Two')
  expect((await arrived()).slice(9)).toEqual(['One', 'Two'])

  // Half an emoji.
  await send('See you \ud83d')
  expect((await arrived()).slice(11)).toEqual(['See you \ufffd'])
  vi.useRealTimers()
})
