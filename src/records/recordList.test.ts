import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dataStores } from '../core/dataStores.ts'
import { deviceStore } from '../core/deviceStore.ts'
import { state } from '../core/state.ts'
import { openPages } from '../shell/page.ts'
import { startTestApp } from '../shell/testApp.fixture.ts'
import { openRecordList } from './openRecordList.ts'
import type { Row } from './types.ts'

const tab = {
  tab_id: '7',
  name: 'viewdata',
  label: 'My Bakes',
  tab_parent_id: '0',
  tab_blob: { 1: { type: 'input', name: 'what', title: 'What' } },
}

beforeEach(async () => {
  vi.useFakeTimers()
  await startTestApp([tab])
})
afterEach(() => {
  vi.runOnlyPendingTimers()
  vi.useRealTimers()
})

/** The form in front, with what a person does to it. */
function formInFront() {
  const page = openPages().at(-1)
  const input = page?.el.querySelector<HTMLInputElement>('input[name=what]')
  return {
    input,
    type(text: string) {
      if (input) input.value = text
      input?.dispatchEvent(new Event('input', { bubbles: true }))
    },
    tap: (name: string) =>
      [...(page?.el.querySelectorAll<HTMLElement>('.header_bar button') ?? [])]
        .find((button) => (button.textContent + (button.ariaLabel ?? '')).includes(name))
        ?.click(),
  }
}

test('a new record is added once, however often its form saves', () => {
  const list = openRecordList('My Bakes')
  list.editItem('new')
  const form = formInFront()
  form.type('R')
  form.type('Rye')
  expect(dataStores.dataStore_addItem('MyBakes', { what: 'Bun' })).toBe(1)
  form.tap('Back')
  expect(
    dataStores
      .getDataStore('MyBakes')
      .all()
      .map(({ item }) => item),
  ).toEqual([{ what: 'Rye' }, { what: 'Bun' }])
  expect(openPages()).toHaveLength(1)
})

test('a form whose record can not be stored stays open, and the user knows', () => {
  const list = openRecordList('My Bakes', { tab: { ...tab, as: 'false' } })
  list.editItem('new')
  const form = formInFront()
  form.type('Rye')
  const full = vi.spyOn(deviceStore, 'setItem').mockImplementation(() => {
    throw new Error('Full')
  })
  form.tap('Save')
  full.mockRestore()
  expect(openPages()).toHaveLength(2)
  vi.runOnlyPendingTimers()
  expect(document.body.textContent).toContain('Not Saved')
})

test('records go into the array of their maker', () => {
  const data: Row[] = [{ item: { what: 'Bun' } }]
  const list = openRecordList('Loaves', { tab, dataObject: { data } })
  list.editItem(0)
  expect(formInFront().input?.value).toBe('Bun')
  formInFront().type('Big bun')
  expect(data).toEqual([{ item: { what: 'Big bun' } }])
  expect(state.widgets.Loavesviewdata).toBe(list)
})
