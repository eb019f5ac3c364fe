import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { state } from '../../core/state.ts'
import { localTime } from '../../ui/localTime.ts'
import { openingTimes } from './openingTimes.ts'
import { OrderingTimes, type OrderingTimesData } from './orderingTimes.ts'

let data: OrderingTimesData | undefined
const asked = vi.fn()

const slot = (start: string, end: string, isUnavailable = false) => ({
  startTime: `2026-05-${start}`,
  endTime: `2026-05-${end}`,
  isUnavailable,
})

/** What the customer reads, line by line. */
async function pick(times: OrderingTimes, callback = vi.fn()): Promise<string[]> {
  document.body.replaceChildren()
  await times.showTimeslotPicker({ title: 'When?', orderFulfilmentType: 'delivery', callback })
  vi.advanceTimersByTime(10)
  const open = document.querySelector('.x-floating')
  const parts = open?.querySelectorAll(
    '.x-list-header, .timeslot_item, .mas_button, .x-messagebox-title, .x-messagebox-message',
  )
  return [...(parts ?? [])].map((part) => part.textContent.replace(/\s+/g, ' ').trim())
}

beforeEach(() => {
  Object.assign(Element.prototype, { animate: undefined })
  vi.useFakeTimers({ now: new Date(2026, 4, 26, 20) })
  state.json_AboutInfo = {}
  localTime.updateTimeFormat('HH:mm')
  data = { success: true, timeslotConfig: { timeslotDuration: 60 }, openingTimes_holiday: [] }
  asked.mockReset()
  vi.stubGlobal('fetch', (address: string) => {
    asked(address)
    return data ? Promise.resolve(new Response(JSON.stringify(data))) : Promise.reject(new TypeError())
  })
})

afterEach(() => {
  openingTimes.setOpeningTimesHoliday(null)
  vi.useRealTimers()
})

test('slots stand under their evening, from the lead time on', async () => {
  data = {
    ...data,
    orderFulfilmentTimes: { delivery: '1h30m' },
    timeslots: [
      slot('26T21:00', '26T22:00'),
      slot('26T21:30', '26T22:30', true),
      slot('27T00:00', '27T01:00'),
      slot('27T20:00', '27T21:00'),
    ],
  }
  const times = new OrderingTimes()
  expect(await pick(times)).toEqual([
    ...['26 May', '21:30 – 22:30', '00:00 – 01:00'],
    ...['27 May', '20:00 – 21:00'],
    'Cancel',
  ])
  localTime.updateTimeFormat('h:mm A')
  expect(await pick(times)).toContain('08:00 PM – 09:00 PM')
  expect(asked).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(11_000)
  data.timeslots = [slot('26T21:00', '26T22:00')]
  expect(await pick(times)).toEqual(['As soon as possible', 'Cancel'])
  expect(asked).toHaveBeenCalledTimes(2)
})

test.each([0, '0'])(
  'a business with timeslots of %j minutes is not asked for one',
  async (timeslotDuration) => {
    data = { ...data, timeslots: null, timeslotConfig: { timeslotDuration } }
    const callback = vi.fn()
    expect(await pick(new OrderingTimes(), callback)).toEqual([])
    expect(callback).toHaveBeenCalledWith({ ref: 'asap' })
  },
)

test('the customer learns why nothing can be ordered', async () => {
  const none = 'There are currently no available timeslots to fulfil your order.'
  data = { ...data, timeslots: [slot('26T21:00', '26T22:00', true)] }
  expect(await pick(new OrderingTimes())).toEqual(['Sorry', none])
  data.openingTimes_holiday = [{ enabled: true, from: null, to: null, description: 'Me & my <boat>' }]
  expect((await pick(new OrderingTimes())).at(-1)).toMatch(/order\.\s*Me & my <boat> until further notice\.$/)
  data = undefined
  expect((await pick(new OrderingTimes())).at(-1)).toBe(
    'Could not get available ordering times. Please try again later.',
  )
  data = { success: true, timeslots: { 3: slot('26T21:00', '26T22:00') } as never }
  expect((await pick(new OrderingTimes())).at(-1)).toMatch(/^Could not get available ordering times/)
})
