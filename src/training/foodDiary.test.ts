import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { allPanels } from '../screen/index.ts'
import { startTestApp } from '../shell/testApp.fixture.ts'
import { fitnessDates } from './dates.ts'
import { diaryData, entryRows } from './diaryData.ts'
import { diaryQueues } from './diaryQueues.ts'
import { foodForms } from './foodForms.ts'

const item = (name: string, id: string | number = 0) => {
  return { name, calo: '100', prot: 0, carb: 0, fats: 0, id, date: '2024-3-7' }
}
const queue = (name: string) => JSON.parse(local.getItem(`MRWFoodDiaryItems${name}`) ?? '[]') as unknown[]

/** What was sent, without mere questions for a day. */
const bodies: string[] = []
let answer: (isChange: boolean) => Promise<unknown>
const day = { date: '2024-3-7', entries: [] }

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  bodies.length = 0
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: URLSearchParams }) => {
    const text = decodeURIComponent(String(body))
    const isChange = /add|remove/.test(text)
    if (isChange) bodies.push(text)
    return new Response(JSON.stringify(await answer(isChange)))
  })
  diaryData.refineMRWFoodDiaryData({ date: '2024-3-7', entries: [] })
  return () => vi.useRealTimers()
})

test.each([
  ['2024-3-1', -1, false, '2024-2-29'],
  ['2023-12-31', 1, false, '2024-1-1'],
  ['2024-03-07', 0, true, '7 Mar 2024'],
])('%s moved by %i days', (date, days, format, result) => {
  expect(fitnessDates.foodDiaryDate(date, days, format)).toBe(result)
})

test('calories show with their sign and unit, once', () => {
  const entry = (cal: number) => ({ ...item('tea'), cal })
  const day = { date: '2024-3-7', entries: [entry(250), entry(0), entry(-40)] }
  diaryData.refineMRWFoodDiaryData(day)
  diaryData.refineMRWFoodDiaryData(day)
  expect(entryRows.all().map(({ cal }) => cal)).toEqual(['+250 kCal', '0 kCal', '-40 kCal'])
})

test('unsent changes go out together; what is changed meanwhile follows', async () => {
  answer = () => Promise.reject(new Error('offline'))
  diaryQueues.saveFoodDiaryUpdateToLocal([item('soup', '5')], 'edit')
  diaryQueues.saveFoodDiaryUpdateToLocal([item('tea'), item('tea')], 'add')
  diaryQueues.saveFoodDiaryUpdateToLocal(['9'], 'delete')
  await vi.advanceTimersByTimeAsync(5000)

  let reply = (_: unknown) => {}
  answer = (isChange) => (isChange ? new Promise((resolve) => (reply = resolve)) : Promise.resolve(day))
  await vi.advanceTimersByTimeAsync(5000)
  expect(bodies).toHaveLength(1)
  expect(bodies[0]).toMatch(/date=2024-3-7&add\[0\]\[name\]=tea&.*add\[2\]\[name\]=soup&.*&remove\[\]=9$/)
  diaryQueues.saveFoodDiaryUpdateToLocal([item('tea')], 'add')
  reply(day)
  await vi.advanceTimersByTimeAsync(0)
  expect([queue('Added').length, queue('Edited').length, queue('Deleted').length]).toEqual([1, 0, 0])

  await vi.advanceTimersByTimeAsync(5000)
  reply({ date: '2024-3-7', entries: [{ ...item('tea', '7'), cal: 100 }] })
  await vi.advanceTimersByTimeAsync(0)
  expect(queue('Added')).toEqual([])
  expect(entryRows.all()).toHaveLength(1)
})

test('a refused change waits for the next one', async () => {
  answer = () => Promise.resolve({ error: 'login' })
  diaryQueues.saveFoodDiaryUpdateToLocal([item('tea')], 'add')
  await vi.advanceTimersByTimeAsync(30_000)
  expect(bodies).toHaveLength(1)
  diaryQueues.saveFoodDiaryUpdateToLocal([item('cake')], 'add')
  // Not even without a change does the service answer: it is the login.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(bodies).toHaveLength(2)
  expect(queue('Added')).toHaveLength(2)

  answer = (isChange) => Promise.resolve(isChange && bodies.at(-1)?.includes('tea') ? { error: 'tea' } : day)
  diaryQueues.saveFoodDiaryUpdateToLocal(['9'], 'delete')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(queue('Added')).toEqual([{ ...item('tea'), before: 0 }])
  expect(queue('Deleted')).toEqual([])
})

test('an entry whose answer takes long is sent once', async () => {
  answer = (isChange) => new Promise((resolve) => setTimeout(() => resolve(day), isChange ? 40_000 : 0))
  diaryQueues.saveFoodDiaryUpdateToLocal([item('soup')], 'add')
  await vi.advanceTimersByTimeAsync(120_000)
  expect(bodies).toHaveLength(1)
  expect(queue('Added')).toEqual([])
})

test('an entry whose answer is lost while the queue goes out is not sent again', async () => {
  const entries: object[] = []
  answer = (isChange) => {
    if (!isChange) return Promise.resolve({ ...day, entries })
    entries.push({ ...item('tea', '7'), calo: undefined, cal: 100 })
    return Promise.reject(new Error('lost'))
  }
  diaryQueues.saveFoodDiaryUpdateToLocal([item('tea')], 'add')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(bodies).toHaveLength(1)
  expect(queue('Added')).toEqual([])
})

test('a second cup is not taken for the first, which the service never got', async () => {
  vi.setSystemTime('2024-03-07T12:00')
  await startTestApp([])
  const entries: object[] = []
  let isOnline = false
  answer = (isChange) => {
    if (!isOnline) return Promise.reject(new Error('offline'))
    const added = isChange ? (bodies.at(-1)?.match(/\[name\]/g) ?? []) : []
    for (const _ of added) entries.push({ ...item('tea', entries.length + 1), calo: undefined, cal: 100 })
    return Promise.resolve({ ...day, entries })
  }
  const drink = async () => {
    foodForms.onAddFoodDiaryItem()
    const page = allPanels().at(-1)!.el
    const type = (name: string, text: string) =>
      (page.querySelector<HTMLInputElement>(`[name=${name}]`)!.value = text)
    type('name', 'tea')
    type('calo', '100')
    page.querySelector<HTMLElement>('.x-panel-body button')!.click()
    await vi.advanceTimersByTimeAsync(1000)
  }
  const copy = async () => {
    foodForms.showFoodDiaryItemDetails(entryRows.all()[0]!)
    allPanels().at(-1)!.el.querySelector<HTMLElement>('.food_copy button')!.click()
    await vi.advanceTimersByTimeAsync(1000)
  }
  for (const again of [drink, copy]) {
    isOnline = false
    await drink()
    isOnline = true
    await again()
  }
  expect(entries).toHaveLength(4)
  expect(queue('Added')).toEqual([])
})

test.each([
  ['neither', 1, 2],
  ['one', 2, 1],
  ['both', 3, 0],
])('of two equal entries whose answers were lost, the service has taken %s', async (_, known, sent) => {
  const entries = Array.from({ length: known }, (_, id) => ({
    ...item('tea', id + 1),
    calo: undefined,
    cal: 100,
  }))
  answer = () => Promise.resolve({ date: '2024-3-7', entries })
  const inDoubt = { ...item('tea'), before: 1 }
  diaryQueues.saveFoodDiaryUpdateToLocal([inDoubt, inDoubt], 'add')
  await vi.advanceTimersByTimeAsync(5000)
  expect((bodies.at(-1) ?? '').split('[name]=tea')).toHaveLength(sent + 1)
  expect(bodies.join()).not.toContain('before')
  expect(queue('Added')).toEqual([])
})
