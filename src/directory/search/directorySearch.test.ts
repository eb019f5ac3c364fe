import { beforeEach, expect, test, vi } from 'vitest'
import { state } from '../../core/state.ts'
import type { AboutInfo } from '../../core/types.ts'
import type { Panel } from '../../screen/index.ts'
import { openPages } from '../../shell/page.ts'
import { openTestApp, page } from '../../shell/testApp.fixture.ts'
import { alerts } from '../../ui/alerts.ts'
import { feature } from './feature.ts'

const tab_blob = {
  b: { type: 'input', name: 'range', order: 2 },
  a: { type: 'input', name: 'keyword', order: 1, req: true },
  c: { type: 'submitButton', title: 'Search', order: 3 },
}
let asked: string[]
let reply: string | undefined

beforeEach(() => {
  asked = []
  state.currentPosForDirectory = {}
  vi.stubGlobal('fetch', (address: string) => {
    asked.push(new URL(address).search)
    return reply === undefined ? Promise.reject(new TypeError()) : Promise.resolve(new Response(reply))
  })
})

async function openSearch(about: AboutInfo = {}) {
  const search = page('2', { name: 'directorySearch', label: 'Find', tab_blob })
  // The search of another town has the same name, and a form of its own.
  const other = page('3', { ...search, tab_id: '3', tab_blob: {} })
  const app = await openTestApp([page('1'), other, search], {
    features: [{ tabTypes: feature.tabTypes ?? {} }],
  })
  state.json_AboutInfo = about
  app.setActiveItem(2)
  const card = app.activeItem as Panel
  await vi.waitFor(() => expect(card.el.querySelector('input')).not.toBeNull())
  const find = async (range: string) => {
    const input = card.el.querySelector<HTMLInputElement>('[name="range"]')
    if (input) input.value = range
    const before = asked.length
    card.el.querySelector<HTMLElement>('button')?.click()
    await vi.waitFor(() => expect(asked).toHaveLength(before + 1))
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  return { find }
}

test('a search sends the fields in their order, distances in miles, and the position once it is known', async () => {
  vi.spyOn(alerts, 'alert').mockReturnValue(null)
  reply = ''
  const { find } = await openSearch({ units_distance_metric: true })
  for (const range of ['25', '2,5', '', 'near']) await find(range)
  expect(asked.map((query) => query.replace(/appcode=\w+/, 'appcode'))).toEqual([
    '?udid=null&appcode&keyword=&range=15.534275000000001',
    '?udid=null&appcode&keyword=&range=1.5534275',
    '?udid=null&appcode&keyword=&range=',
    '?udid=null&appcode&keyword=&range=near',
  ])
  state.json_AboutInfo = {}
  state.currentPosForDirectory = { lat: 0, lon: 3 }
  await find('25')
  expect(asked.at(-1)).toMatch(/&lat=0&long=3&keyword=&range=25$/)
})

test('results are listed ten at a time, also a single one; all else is told', async () => {
  const told = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const { find } = await openSearch()
  const others = ['', '{"location":null}', '{"directory":[]}', 'null', '<img src=x>', undefined]
  for (reply of others) await find('')
  expect(told.mock.calls.map(([title, message]) => [title, message])).toEqual([
    ['Sorry', "We couldn't find any results"],
    ['Sorry', "We couldn't find any results"],
    ['Sorry', 'Your request could not be completed, please try again later.'],
    ['Sorry', 'Exeption: null'],
    ['Sorry', expect.stringMatching(/^Exeption: [^<]*$/)],
  ])
  expect(openPages()).toHaveLength(0)

  const rows = () => openPages().at(-1)?.el.querySelectorAll('.x-list-row').length
  reply = JSON.stringify({ location: Array.from({ length: 13 }, () => ({ location_name: 'Inn' })) })
  await find('')
  expect(rows()).toBe(10)
  reply = '{"location":[{"location_name":"Inn"}]}'
  await find('')
  expect(rows()).toBe(1)
  expect(state.global_directoryListSearch).toBe(openPages().at(-1))
})
