import { beforeEach, expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { connection } from '../services/connection.ts'
import { feeds, localDate } from './feeds.ts'

vi.hoisted(() => (process.env.TZ = 'Europe/Paris'))

const answer = (reply: unknown) =>
  vi.stubGlobal('fetch', () =>
    reply instanceof Error ? Promise.reject(reply) : Promise.resolve(new Response(JSON.stringify(reply))),
  )

beforeEach(() => {
  localStorage.clear()
  feeds.json_News_Shopping = {}
})

test.each([
  ['Tue, 10 Jun 2003 04:00:00 GMT', 'Tue, 10 Jun 2003 06:00:00'],
  ['10 Jan 2003 04:00:00 +0000', 'Fri, 10 Jan 2003 05:00:00'],
  ['2003-06-10T04:00:00Z', 'Tue, 10 Jun 2003 06:00:00'],
  ['2003-06-10 04:00:00 Z', 'Tue, 10 Jun 2003 06:00:00'],
  // Without a zone it is a time on the phone's clock, as the list itself writes it.
  ['Tue, 10 Jun 2003 06:00:00', 'Tue, 10 Jun 2003 06:00:00'],
  ['2003-06-10', 'Tue, 10 Jun 2003 00:00:00'],
  ['Spring 2003', 'Spring 2003'],
  ['', ''],
])('an entry of "%s" shows "%s"', (published, shown) => {
  expect(localDate(published)).toBe(shown)
})

test('a feed stays readable without a connection, but not once the service refuses it', async () => {
  const tellFailure = vi.spyOn(connection, 'handle_load_error').mockReturnValue()
  const titles = async (reply: unknown) => {
    answer(reply)
    await feeds.getNewsData('https://news.example/feed', '7')
    return feeds.createJSONNewsMenu('7')?.map(({ title }) => title)
  }
  expect(await titles(new Error('offline'))).toBeUndefined()
  expect(tellFailure).toHaveBeenCalledTimes(1)
  expect(await titles({ success: 1, entries: [{ title: 'Opening' }, null] })).toEqual(['Opening'])
  expect(await titles(new Error('offline'))).toEqual(['Opening'])
  expect(await titles({})).toEqual([])
  expect(tellFailure).toHaveBeenCalledTimes(1)
})

test('the start waits for every feed, unless it runs on saved copies', () => {
  state.news_is_in_app = { 7: '7', 8: '8' }
  feeds.json_News_Shopping = { 7: false }
  expect(feeds.missing()).toBe('loading news :8')
  state.is_running_in_offline = true
  expect(feeds.missing()).toBeUndefined()
  Object.assign(state, { is_running_in_offline: false, news_is_in_app: undefined })
})
