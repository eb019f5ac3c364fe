import { expect, test, vi } from 'vitest'
import type { ViewDataWidget } from '../records/recordList.ts'
import type { Row } from '../records/types.ts'
import { state } from '../../core/state.ts'
import { openPages } from '../../shell/page.ts'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import { openForm } from '../index.ts'
import { recordChooser } from './chooseRecords.ts'
import { ChosenRecords } from './chosenRecords.ts'

test('records that a stored form brings are picked again, wherever the service has them now', async () => {
  await startTestApp([])
  const rooms = [
    { name: 'Loft', left: 8, selectedValues: { Nights: '2' } },
    { id: 7, name: 'Shed', left: 5, selectedValues: { Nights: '1' } },
  ]
  const charge = { chargeBasis: { path: 'by' }, charge: { total: 40 }, max: 'left' }
  const detailView = [{ type: 'chargeBasis', data: { value: charge } }]
  const listView = '{name} {selectedValues.Nights}'
  const api = { url: 'https://rooms.test/', listTitle: 'Rooms', listView, detailView }
  const fields = { 1: { type: 'selectItemList', name: 'rooms', title: 'Rooms', option: { api } } }
  const form = openForm('Trip', { fields, data: { rooms } })
  const field = form.getField('rooms')
  expect(form.panel.el.textContent).toContain('Loft 2')
  if (!field) return
  const now = [
    { id: 6, name: 'Attic' },
    { name: 'Loft', left: 6 },
    { id: '7', name: 'Shed', left: 0 },
  ]
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(now)))
  await recordChooser.open(form, field)
  const list = state.widgets.Roomsviewdata as unknown as ViewDataWidget
  recordChooser.commit(form, field, list)
  expect(form.getData().rooms).toEqual([
    { ...rooms[0], left: 6 },
    { ...rooms[1], id: '7', left: 0 },
  ])

  field.setValue()
  expect([form.getData().rooms, form.panel.el.textContent]).toEqual(['', expect.not.stringContaining('Loft')])
})

test('a picked record stays itself when the service has others for other answers', async () => {
  await startTestApp([])
  const api = { url: 'https://rooms.test/', listTitle: 'Rooms', listView: '{name}' }
  const fields = { 1: { type: 'selectItemList', name: 'rooms', title: 'Rooms', option: { api } } }
  const form = openForm('Trip', { fields })
  const field = form.getField('rooms')
  if (!field) return
  const listOf = async (...rooms: object[]) => {
    vi.stubGlobal('fetch', () => Promise.resolve(Response.json(rooms)))
    await recordChooser.open(form, field)
    return state.widgets.Roomsviewdata as unknown as ViewDataWidget
  }
  const loft = { name: 'Loft', about: 'Sunny' }
  const list = await listOf({ name: 'Attic' }, loft)
  list.tapRow(1)
  openPages().at(-1)?.el.querySelector<HTMLElement>('.saveButton')?.click()
  // The same ones in another order are known by their places.
  expect((await listOf(loft, { name: 'Attic' })).selection).toMatchObject([{ index: 1 }])
  for (const [rooms, picked] of [
    [[loft, { name: 'Barn' }], ['Loft']],
    [[{ name: 'Loft', about: 'Sold soon' }], ['Loft']],
    [[{ name: 'Barn' }, { name: 'Attic' }], []],
  ] as const) {
    // A look alone picks nothing.
    await listOf(...rooms)
    recordChooser.commit(form, field, await listOf(...rooms))
    expect([form.getData().rooms].flat().flatMap((room) => (room as Row).name ?? [])).toEqual(picked)
  }
})

test.each([
  [{ title: 'Loft' }, { title: 'Barn' }],
  [{ title: '101' }, { title: '102' }],
  [
    { name: '101', about: 'Double' },
    { name: '102', about: 'Double' },
  ],
  [
    { name: 'Double', roomNumber: 101 },
    { name: 'Double', roomNumber: 102 },
  ],
])('where %j is taken, nobody gets %j in its place', async (...rooms) => {
  await startTestApp([])
  const api = { url: 'https://rooms.test/', listTitle: 'Rooms', listView: '{name}' }
  const fields = { 1: { type: 'selectItemList', name: 'rooms', title: 'Rooms', option: { api } } }
  const form = openForm('Trip', { fields, data: { rooms: [rooms[0]] } })
  const field = form.getField('rooms')!
  for (const free of [rooms, rooms.slice(1)]) {
    vi.stubGlobal('fetch', () => Promise.resolve(Response.json(free)))
    await recordChooser.open(form, field)
    recordChooser.commit(form, field, state.widgets.Roomsviewdata as unknown as ViewDataWidget)
    expect(form.getData().rooms).toMatchObject(free === rooms ? [rooms[0]] : [])
  }
})

const doubles = [
  { title: 'Double', left: 3 },
  { title: 'Double', left: 2 },
]
test.each([
  ['stays itself with another stock', doubles, [doubles[0], { title: 'Double', left: 1 }], [1]],
  [
    'stays itself with another description',
    [{ title: 'Barn' }, { title: 'Loft' }],
    [{}, { title: 'Loft', about: 'New' }],
    [1],
  ],
  ['is none when it may be another one', doubles, [{ title: 'Double', left: 1 }], []],
])('a picked record %s', (_, before, now, places) => {
  const chosen = new ChosenRecords({ name: 'rooms' }, '{title}', () => {})
  chosen.choose([{ index: 1, data: before[1] as Row }], before)
  expect(chosen.entriesAmong(now as Row[]).map(({ index }) => index)).toEqual(places)
})

test.each([
  [1, 1],
  [0, 0],
])('of a room with %i left, %i can be booked', async (free, booked) => {
  await startTestApp([])
  const charge = { chargeBasis: { path: 'by', room: 'per_room' }, charge: { total: 40 }, max: 'free' }
  const detailView = [{ type: 'chargeBasis', data: { value: charge } }]
  const api = { url: 'https://rooms.test/', listTitle: 'Rooms', listView: '{name}', detailView }
  const fields = { 1: { type: 'selectItemList', name: 'rooms', title: 'Rooms', option: { api } } }
  const form = openForm('Trip', { fields })
  const field = form.getField('rooms')
  if (!field) return
  recordChooser.showList(form, field, [{ name: 'Loft', by: 'room', free }])
  const list = state.widgets.Roomsviewdata as unknown as ViewDataWidget
  list.tapRow(0)
  openPages().at(-1)?.el.querySelector<HTMLElement>('.saveButton')?.click()
  expect(list.selection).toHaveLength(booked)
})
