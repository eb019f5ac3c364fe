import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { allPanels, Panel } from '../screen/index.ts'
import { startTestApp } from '../shell/testApp.fixture.ts'
import { fitnessDates } from './dates.ts'
import { askDiary, diaryData, entryRows } from './diaryData.ts'
import { diaryQueues, tell } from './diaryQueues.ts'
import { diaryTab } from './diaryTab.ts'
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

test('a day that is asked for after a login has not failed yet', async () => {
  let fail = () => {}
  answer = () => new Promise((_, reject) => (fail = () => reject(new Error('cut'))))
  diaryData.current = { error: 'login' }
  const { el } = new Panel(diaryTab.createFoodDiary('', 'Food', 0))
  expect(el.textContent).toContain('Could not be loaded')
  void diaryData.getMRWFoodDiaryData(1)
  expect(el.textContent).not.toContain('Could not be loaded')
  await vi.advanceTimersByTimeAsync(0)
  fail()
  await vi.advanceTimersByTimeAsync(0)
  expect(el.textContent).toContain('Could not be loaded')
})

test('who comes back on another day goes on with that one, unless an older one was on show', async () => {
  diaryTab.createFoodDiary('', 'Food', 0)
  const comeBack = async (date: string) => {
    answer = () => Promise.resolve({ date, entries: [] })
    vi.setSystemTime(`${date}T08:00`)
    window.dispatchEvent(new Event('visibilitychange'))
    await vi.advanceTimersByTimeAsync(0)
    return diaryData.current
  }
  await comeBack('2024-03-07')
  expect(await comeBack('2024-03-08')).toMatchObject({ date: '2024-3-8' })
  diaryData.refineMRWFoodDiaryData({ date: '2024-3-6', entries: [] })
  expect(await comeBack('2024-03-09')).toMatchObject({ date: '2024-3-6' })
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
  expect(queue('Added')).toEqual([{ ...item('tea'), known: [] }])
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

test('an entry is stored while earlier changes are still going out, and follows them once', async () => {
  let reply = () => {}
  answer = (isChange) => new Promise((resolve) => (isChange ? (reply = () => resolve(day)) : resolve(day)))
  diaryQueues.saveFoodDiaryUpdateToLocal(['9'], 'delete')
  await vi.advanceTimersByTimeAsync(5000)
  void tell(day.date, { add: [item('tea')] })
  // The app may be closed now.
  expect(queue('Added')).toEqual([item('tea')])
  for (let count = 1; count <= 2; count++) {
    expect(bodies).toHaveLength(count)
    reply()
    await vi.advanceTimersByTimeAsync(60_000)
  }
  expect(bodies.map((body) => body.includes('tea'))).toEqual([false, true])
  expect(queue('Added')).toEqual([])
})

test('an entry without a connection is kept apart from one like it that another device has added since', async () => {
  answer = () => Promise.resolve(day)
  await askDiary(day.date)
  answer = () => Promise.reject(new Error('offline'))
  await tell(day.date, { add: [item('tea')] })
  bodies.length = 0
  answer = () => Promise.resolve({ ...day, entries: [{ ...item('tea', '7'), calo: undefined, cal: 100 }] })
  await vi.advanceTimersByTimeAsync(5000)
  expect(bodies).toHaveLength(1)
  expect(queue('Added')).toEqual([])
})

test('an entry whose user leaves while the day is asked for waits until that one comes back', async () => {
  local.setItem('login_user', 'ann')
  answer = () => {
    local.setItem('login_user', 'bill')
    return Promise.resolve(day)
  }
  await tell(day.date, { add: [item('tea')] })
  expect(bodies).toEqual([])

  // Meanwhile ann has written one like it on another phone.
  answer = () => Promise.resolve({ ...day, entries: [{ ...item('tea', '7'), calo: undefined, cal: 100 }] })
  local.setItem('login_user', 'ann')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(bodies).toHaveLength(1)
})

test('an entry whose answer was lost is not sent again when somebody else logs in between the questions for two days', async () => {
  local.setItem('login_user', 'ann')
  const tea = { ...item('tea'), date: '2024-3-8', known: [] }
  diaryQueues.saveFoodDiaryUpdateToLocal([item('bun'), tea], 'add')
  answer = () => {
    local.setItem('login_user', 'bill')
    return Promise.resolve(day)
  }
  await vi.advanceTimersByTimeAsync(5000)
  local.setItem('login_user', 'ann')
  answer = () => Promise.resolve({ ...day, entries: [{ ...item('tea', '7'), calo: undefined, cal: 100 }] })
  await vi.advanceTimersByTimeAsync(5000)
  expect(bodies).toEqual([expect.not.stringContaining('tea')])
  expect(queue('Added')).toEqual([])
})

test('an entry that has not gone out, as the line broke before, is kept apart from one of another device', async () => {
  const entries: object[] = []
  let questions = 0
  answer = (isChange) => {
    if (isChange) return Promise.resolve(day)
    if (++questions === 2) return Promise.reject(new Error('cut'))
    return Promise.resolve({ ...day, entries })
  }
  diaryQueues.saveFoodDiaryUpdateToLocal([item('tea'), { ...item('bun'), date: '2024-3-8' }], 'add')
  await vi.advanceTimersByTimeAsync(5000)
  entries.push({ ...item('tea', '7'), calo: undefined, cal: 100 })
  await vi.advanceTimersByTimeAsync(5000)
  expect(bodies).toEqual([expect.stringContaining('=tea')])
})

test('two equal entries arrive both, also beside a refused one and over a line that breaks', async () => {
  const entries: object[] = []
  let isCut = false
  answer = (isChange) => {
    if (!isChange) return Promise.resolve({ ...day, entries })
    const sent = bodies.at(-1) ?? ''
    if (sent.includes('cake')) return Promise.resolve({ error: 'cake' })
    if (entries.length === 1 && !isCut) {
      isCut = true
      return Promise.reject(new Error('cut'))
    }
    for (const _ of sent.matchAll(/=tea/g))
      entries.push({ ...item('tea', entries.length + 1), calo: undefined, cal: 100 })
    return Promise.resolve({ ...day, entries })
  }
  diaryQueues.saveFoodDiaryUpdateToLocal([item('tea'), item('tea'), item('cake')], 'add')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(entries).toHaveLength(2)
})

test('a change that is refused takes no earlier one of the same entry with it', async () => {
  answer = (isChange) =>
    Promise.resolve(isChange && bodies.at(-1)?.includes('cake') ? { error: 'cake' } : day)
  diaryQueues.saveFoodDiaryUpdateToLocal([item('soup', '5')], 'edit')
  expect(await tell(day.date, { edit: [item('cake', '5')] })).toEqual({ error: 'cake' })
  expect(bodies.map((body) => /name\]=(\w+)/.exec(body)?.[1])).toEqual(['soup', 'cake'])
  expect(queue('Edited')).toEqual([])
})

/** The entries of a day after the changes that a form asks for. */
function changed(entries: { id: string; name: string }[], form: URLSearchParams) {
  const values = (name: string) => [...form].filter(([key]) => key.endsWith(name)).map(([, value]) => value)
  const [names, ids] = [values('[name]'), values('[id]')]
  const edited = entries.map((one) => ({ ...one, name: names[ids.lastIndexOf(one.id)] ?? one.name }))
  const added = names.filter((_, position) => ids[position] === '0')
  const left = edited.filter(({ id }) => !form.getAll('remove[]').includes(id))
  return [...left, ...added.map((name) => ({ id: String(++lastId), name }))]
}
let lastId = 0

test('whatever the line does, the diary ends as its user has written it', async () => {
  vi.setSystemTime('2024-03-07T12:00')
  await startTestApp([])
  // The same numbers in each run.
  let seed = 7
  const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below
  const oneOf = <T>(list: readonly T[]) => list[random(list.length)]!
  let line = 'open'
  let entries: { id: string; name: string }[] = []
  answer = async (isChange) => {
    if (line === 'cut') throw new TypeError('No connection')
    if (isChange) entries = changed(entries, new URLSearchParams(bodies.at(-1)))
    if (line === 'loses answers') throw new TypeError('Cut')
    return { ...day, entries }
  }

  const written: string[] = []
  const front = () => allPanels().at(-1)!.el
  const type = () =>
    (front().querySelector<HTMLInputElement>('[name=name]')!.value = oneOf(['tea', 'cake', 'soup']))
  const tap = (text: string) =>
    [...front().querySelectorAll('button')].find((one) => one.textContent.includes(text))!.click()
  const actions = [
    () => (line = oneOf(['open', 'cut', 'loses answers'])),
    () => void diaryTab.updateFoodDiaryList(day.date),
    () => {
      foodForms.onAddFoodDiaryItem()
      written.push(type())
      tap('Add to Diary')
    },
    () => {
      const entry = oneOf(entryRows.all())
      // One that the service has not taken yet can't be opened.
      if (!entry?.id) return
      foodForms.showFoodDiaryItemDetails(entry)
      const position = written.indexOf(String(entry.name))
      const act = oneOf(['Save', 'Delete Food', 'Copy Food to Today'])
      if (act === 'Save') written[position] = type()
      else if (act === 'Delete Food') written.splice(position, 1)
      else written.push(written[position]!)
      tap(act)
    },
  ]
  for (let step = 0; step < 200; step++) {
    oneOf(actions)()
    await vi.advanceTimersByTimeAsync(1 + random(10_000))
    for (const panel of allPanels()) if (!panel.parent) panel.destroy()
  }
  line = 'open'
  await vi.advanceTimersByTimeAsync(600_000)
  expect(entries.map(({ name }) => name).toSorted()).toEqual(written.toSorted())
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
  // The service writes ids as numbers or as texts.
  const inDoubt = [1, '1'].map((id) => ({ ...item('tea'), known: [id] }))
  diaryQueues.saveFoodDiaryUpdateToLocal(inDoubt, 'add')
  await vi.advanceTimersByTimeAsync(5000)
  expect((bodies.at(-1) ?? '').split('[name]=tea')).toHaveLength(sent + 1)
  expect(bodies.join()).not.toContain('known')
  expect(queue('Added')).toEqual([])
})
