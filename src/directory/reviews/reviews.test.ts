import { beforeEach, expect, test, vi } from 'vitest'
import { state } from '../../core/state.ts'
import { openPages } from '../../shell/page.ts'
import { openTestApp, page } from '../../shell/testApp.fixture.ts'
import { alerts } from '../../ui/alerts.ts'
import { localTime } from '../../ui/localTime.ts'
import { openReviewForm, openReviews } from './reviewScreens.ts'
import { reviews } from './reviews.ts'

beforeEach(() => {
  state.device_uuid = 'mine'
})

const stars = (rating: unknown) =>
  [...reviews.reviewStarHTML(rating).matchAll(/rating_(\d+)/g)].map(([, star]) => star).join(' ')

test.each<[rating: unknown, stars: string]>([
  ['0', '0 0 0 0 0'],
  [-3, '0 0 0 0 0'],
  [7, '5 0 0 0 0'],
  [15, '10 5 0 0 0'],
  [33.3, '10 10 10 0 0'],
  ['37.5', '10 10 10 5 0'],
  [60, '10 10 10 10 10'],
  [0, ''],
  [NaN, ''],
  ['good', ''],
  ['', ''],
])('the stars of a rating of %j', (rating, drawn) => {
  expect(stars(rating)).toBe(drawn)
  if (!drawn) expect(reviews.reviewStarHTML(rating)).toContain('No Reviews')
  if (!drawn) expect(reviews.reviewStarHTML(rating, '-')).toBe('-')
})

test('reviews as they came give the average, what this device has written, and rows with the time on the phone', () => {
  // It was written in winter and is read in summer.
  vi.stubEnv('TZ', 'Europe/Paris')
  vi.useFakeTimers({ now: new Date('2024-07-01T12:00:00Z'), toFake: ['Date'] })
  localTime.updateTimeFormat('HH:mm')
  const bell = new reviews.ReviewModule({ title: 'The Bell', autoShow: false })
  const rows = bell.read([
    { name: null, rating: '30', review: 'Warm', timestamp: '2024-03-05 08:41:00', device_id: 'mine' },
    { name: 'Ann', rating: 45, timestamp: 'yesterday', device_id: 'hers' },
  ])
  expect(rows).toMatchObject([
    { name: 'Anonymous', review: 'Warm', date: 'Mar 05 2024 09:41' },
    { name: 'Ann', review: '', date: '' },
  ])
  expect([bell.average, bell.myReview]).toEqual([37.5, { name: null, rating: 3, review: 'Warm' }])
  bell.read([])
  expect([bell.average, bell.myReview]).toEqual([false, { name: null, rating: 3, review: 'Warm' }])
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

test('a review is sent, and the list asked for again; after a failure the form stays with what was written', async () => {
  await openTestApp([page('1'), page('2', { name: 'viewdata', label: 'Events' })])
  const namesake = (state.widgets['Eventsviewdata'] = {})
  const sent: string[] = []
  const replies = [
    '[{"rating":"40","device_id":"mine","review":"<b>Good</b>"}]',
    undefined,
    '',
    '{"ok":1}',
    '[]',
  ]
  vi.stubGlobal('fetch', (_: string, { body }: { body: URLSearchParams }) => {
    sent.push(decodeURIComponent(String(body)))
    const reply = replies.shift()
    return reply === undefined ? Promise.reject(new TypeError()) : Promise.resolve(new Response(reply))
  })
  const failures = [
    vi.spyOn(alerts, 'alertConnectionError').mockReturnValue(undefined as never),
    vi.spyOn(alerts, 'alertApiError').mockReturnValue(undefined as never),
  ]
  const success = vi.spyOn(alerts, 'alertSuccess').mockReturnValue(undefined as never)

  const onHide = vi.fn()
  const module = new reviews.ReviewModule({
    title: 'Events',
    type: 'location',
    objectID: 7,
    onHide,
    autoShow: false,
  })
  const list = openReviews(module)
  await vi.waitFor(() => expect(list.panel.el.textContent).toContain('<b>Good</b>'))
  expect(state.widgets['Eventsviewdata']).toBe(namesake)
  expect(sent[0]).toMatch(/^a=get&appcode=\w+&type=location&objectID=7$/)

  const form = openReviewForm(module, list.widgetID)
  expect(form.getField('rating')?.value).toBe(4)
  form.getField('review')?.setValue('Better')
  const submit = [...form.panel.el.querySelectorAll('button')].find(
    ({ textContent }) => textContent?.trim() === 'Submit',
  )
  for (const [at, failure] of failures.entries()) {
    submit?.click()
    await vi.waitFor(() => expect(failure).toHaveBeenCalledExactlyOnceWith([248, 148][at]))
    await new Promise((resolve) => setTimeout(resolve))
  }
  expect(openPages()).toHaveLength(2)
  submit?.click()
  await vi.waitFor(() => expect(success).toHaveBeenCalledOnce())
  expect(sent[3]).toMatch(
    /^appcode=\w+&type=location&objectID=7&a=add&review\[name\]=&review\[rating\]=4&review\[review\]=Better&review\[user_id\]=&review\[device_token\]=[^&]*&review\[device_uuid\]=mine&review\[tab_id\]=&review\[appcode\]=\w+$/,
  )
  expect(openPages()).toHaveLength(1)
  await vi.waitFor(() => expect(list.panel.el.textContent).toContain('No Reviews'))
  ;[...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === 'Back')?.click()
  expect(onHide).toHaveBeenCalledExactlyOnceWith(false)
})
