import { expect, test, vi } from 'vitest'
import type { ViewDataWidget } from '../records/recordList.ts'
import { state } from '../../core/state.ts'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import { openForm } from '../index.ts'
import { recordChooser } from './chooseRecords.ts'

test('records that a stored form brings are picked again, wherever the service has them now', async () => {
  await startTestApp([])
  const rooms = [{ name: 'Loft', selectedValues: { Nights: '2' } }]
  const api = { url: 'https://rooms.test/', listTitle: 'Rooms', listView: '{name} {selectedValues.Nights}' }
  const fields = { 1: { type: 'selectItemList', name: 'rooms', title: 'Rooms', option: { api } } }
  const form = openForm('Trip', { fields, data: { rooms } })
  const field = form.getField('rooms')
  expect(form.panel.el.textContent).toContain('Loft 2')
  if (!field) return
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json([{ name: 'Attic' }, { name: 'Loft' }])))
  await recordChooser.open(form, field)
  const list = state.widgets.Roomsviewdata as unknown as ViewDataWidget
  expect(list.selection).toMatchObject([{ index: 1, data: rooms[0] }])
  recordChooser.commit(form, field, list)
  expect(form.getData().rooms).toEqual(rooms)

  field.setValue()
  expect([form.getData().rooms, form.panel.el.textContent]).toEqual(['', expect.not.stringContaining('Loft')])
})
