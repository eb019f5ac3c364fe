import { beforeEach, expect, test } from 'vitest'
import { encodeForm } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { localiseText } from '../ui/localiseText.ts'
import { actionKinds, type CustomerActionRecord } from './actionKinds.ts'
import { chartData } from './chartData.ts'
import { pushRequest, type PushValues } from './pushRequest.ts'

beforeEach(() => {
  localiseText.setCountry('GB')
  settings.appcode = 'cafe'
})

const values: PushValues = {
  message: 'Soup!',
  push_type: 'now',
  time: '18:30',
  start_date: 'Mon Dec 21 2026',
  end_date: 'Thu Dec 31 2026',
  postcode: '',
  circleRadius: 10,
  Monday: 'Monday',
  Tuesday: null,
  Friday: 'Friday',
}

test('each type of push is sent in its own form', () => {
  const sent = (more: Partial<PushValues>, place?: { lat: number; lng: number }) =>
    decodeURIComponent(encodeForm(pushRequest.formOf({ ...values, ...more }, place)))
  const start = 'appcode=cafe&push_id=0&message=Soup!'
  const tags = 'tag_exc_json=[]&tag_inc_json=[]'
  expect(sent({})).toBe(`${start}&now=now&push_recurring=0&meta_repeat_weeks=1&location=off&${tags}`)
  expect(sent({ push_type: 'one_time' })).toBe(
    `${start}&push_recurring=0&push_date=21/12/2026&push_time=18:30&meta_repeat_weeks=1&location=off&${tags}`,
  )
  expect(sent({ push_type: 'reccuring' }, { lat: 51.5, lng: -0.12 })).toBe(
    `${start}&push_recurring=1&push_date=&push_time=00:00&recurring_push_time=18:30&meta_repeat_weeks=1` +
      `&meta_start_date=21/12/2026&meta_end_date=31/12/2026&location=on&${tags}` +
      `&meta_weekdays[]=Mon&meta_weekdays[]=Fri` +
      `&locations={"circle":[{"lat":"51.5","lng":"-0.12","circleRadius":"10000"}],"polygon":[]}`,
  )
})

test.each([
  [{ message: '' }, 'Please add a message.'],
  [{ message: ' ', time: '', start_date: '' }, undefined],
  [{ push_type: 'one_time', time: '' }, 'Please enter required data.'],
  [{ push_type: 'one_time', end_date: '', Monday: null, Friday: null }, undefined],
  [{ push_type: 'reccuring', end_date: '' }, 'Please enter required data.'],
  [{ push_type: 'reccuring', Monday: null, Friday: null }, 'Please enter required data.'],
  [{ push_type: 'reccuring' }, undefined],
] as [Partial<PushValues>, string | undefined][])('a push with %j: %s', (more, problem) => {
  expect(pushRequest.problemOf({ ...values, ...more })).toBe(problem)
})

test.each([
  [
    { action_type: 'takeaway', user_fullname: "mARY o'neil-SMITH" },
    "Mary O'neil-smith",
    'Takeaway Order',
    'Takeaway',
  ],
  [{ action_type: 'form', user_fullname: ' ', user_username: 'cleo' }, 'Cleo', 'Form Submitted', 'Form'],
  [
    { action_type: 'form', action_subtype: 'booking', user_username: null },
    'No Name',
    'Event Booking',
    'Form',
  ],
  [{ action_type: 'visit' }, 'No Name', '', 'Shop Order'],
])('the action %j is told as it is known', (more, name, extra_info, title) => {
  const action: CustomerActionRecord = { action_id: 1, action_datetime: '2026-03-05 14:30:00', ...more }
  expect(actionKinds.describe(action)).toMatchObject({ name, extra_info, date: '05/03/2026' })
  expect(actionKinds.titleOf(action)).toBe(title)
})

test('a chart fills what points lack, and its axis stays readable', () => {
  const { names, series, ticks } = chartData([
    { name: '5 Mar', a: 3 },
    { name: '6 Mar', b: '5' },
  ])
  expect(names).toEqual(['5 Mar', '6 Mar'])
  expect(series).toEqual([
    { name: 'a', values: [3, 0] },
    { name: 'b', values: [0, 5] },
  ])
  expect(ticks).toEqual([0, 1.25, 2.5, 3.75, 5])
  expect(chartData([{ name: 'x', a: 50_000 }]).ticks.length).toBeLessThan(20)
  expect(chartData([{ name: 'x', a: 0 }]).ticks).toEqual([0, 1])
})
