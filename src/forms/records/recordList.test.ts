import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { dataStores } from '../../core/dataStores.ts'
import { deviceStore } from '../../core/deviceStore.ts'
import { local } from '../../core/local.ts'
import { person } from '../../core/person.ts'
import { protectedStore } from '../../core/protectedStore.ts'
import { state, type Widget } from '../../core/state.ts'
import { forms } from '../openForm.ts'
import { allComponents } from '../../screen/index.ts'
import { openPages } from '../../shell/page.ts'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import { feature } from './feature.ts'
import { openRecordList } from './openRecordList.ts'
import { sourceOf } from './sources.ts'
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
        .find((button) => (button.textContent + (button.getAttribute('aria-label') ?? '')).includes(name))
        ?.click(),
  }
}

test('records stay with their tab when its owner renames it, and when the old name comes back', () => {
  const source = (label: string) => sourceOf(label, {}, { ...tab, label })
  const openBefore = source('My Bakes')
  openBefore.save({ what: 'Rye' }, undefined)
  source('Our Bakes').save({ what: 'Bun' }, undefined)
  openBefore.save({ what: 'Bap' }, undefined)
  expect(
    source('My Bakes')
      .rows()
      .map(({ item }) => item),
  ).toEqual([{ what: 'Rye' }, { what: 'Bun' }, { what: 'Bap' }])
  expect(sourceOf('My Bakes', {}, { ...tab, tab_id: '8' }).store).toBe('MyBakes')
  const withoutId = ['My Bakes', 'Our Bakes'].map(
    (title) => sourceOf(title, {}, { ...tab, tab_id: '' }).store,
  )
  expect(withoutId).toEqual(['MyBakes', 'OurBakes'])
})

test('records stay with their tab when its owner names their store, unless that has others', () => {
  const whatIn = (dataStore_name?: string) =>
    sourceOf('My Bakes', {}, { ...tab, dataStore_name })
      .rows()
      .map(({ item }) => (item as { what: string }).what)
  dataStores.dataStore_addItem('MyBakes', { what: 'Rye' })
  dataStores.dataStore_addItem('pies', { what: 'Pie' })
  expect([undefined, 'bakes', undefined, 'pies'].map(whatIn)).toEqual([['Rye'], ['Rye'], ['Rye'], ['Pie']])
  // The owner takes the name back.
  expect(whatIn()).toEqual(['Rye'])
})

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

test('a list that has closed leaves nothing on the page, whether it shows its path or not', () => {
  const before = allComponents().length
  for (const crumbs of [true, [{ title: 'All', widget: { closeFromCrumb() {} } }]]) {
    openRecordList('My Bakes', { crumbs }).close()
    vi.advanceTimersByTime(1000)
    expect(allComponents()).toHaveLength(before)
  }
})

test('an open record stays itself when another window deletes one before it, and closes when it goes itself', () => {
  for (const what of ['Bun', 'Rye', 'Pie']) dataStores.dataStore_addItem('MyBakes', { what })
  feature.restore?.()
  const deleteElsewhere = (position: number) => {
    const key = 'dataStore_MyBakes'
    const oldValue = localStorage.getItem(key)
    dataStores.dataStore_deleteItem('MyBakes', position)
    window.dispatchEvent(new StorageEvent('storage', { key, oldValue, newValue: localStorage.getItem(key) }))
  }
  const list = openRecordList('My Bakes')
  list.editItem(1)
  deleteElsewhere(0)
  formInFront().type('Dark rye')
  const items = () => dataStores.getDataStore('MyBakes').all()
  expect(items().map(({ item }) => item)).toEqual([{ what: 'Dark rye' }, { what: 'Pie' }])
  expect(list.rows).toHaveLength(2)
  // A page in the back/forward cache hears of nothing.
  window.dispatchEvent(new Event('pagehide'))
  dataStores.dataStore_deleteItem('MyBakes', 0)
  window.dispatchEvent(new Event('pageshow'))
  expect(openPages()).toHaveLength(1)
  expect(items().map(({ item }) => item)).toEqual([{ what: 'Pie' }])
})

test('a record that another window has changed is not put back by the form that shows the older one', () => {
  for (const what of ['Bun', 'Rye']) dataStores.dataStore_addItem('MyBakes', { what })
  feature.restore?.()
  const list = openRecordList('My Bakes')
  const changeElsewhere = (position: number, what: string) => {
    const key = `dataStore_MyBakes-${position + 1}`
    const oldValue = localStorage.getItem(key)
    dataStores.dataStore_updateItem('MyBakes', position, { what })
    window.dispatchEvent(new StorageEvent('storage', { key, oldValue, newValue: localStorage.getItem(key) }))
  }
  list.editItem(0)
  changeElsewhere(1, 'Dark rye')
  expect(openPages()).toHaveLength(2)
  changeElsewhere(0, 'Bap')
  expect(openPages()).toHaveLength(1)
  expect(dataStores.getDataStore_getItem('MyBakes', 0)).toEqual({ what: 'Bap' })
})

test('records stay with their tab also when it is renamed before anybody looks at it', () => {
  dataStores.dataStore_addItem('MyBakes', { what: 'Rye' })
  feature.restore?.()
  const source = sourceOf('Our Bakes', {}, { ...tab, label: 'Our Bakes' })
  expect([source.store, source.rows().length]).toEqual(['OurBakes', 1])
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
  const box = document.querySelector('.x-messagebox')
  expect(box?.textContent).toContain('Not Saved')
  // The way out where nothing can ever be stored.
  box?.querySelector('button')?.click()
  vi.runOnlyPendingTimers()
  expect(openPages()).toHaveLength(1)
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

test('a list inside a record of the same title takes nothing from the list below', () => {
  const parts = { type: 'subform', name: 'My Bakes', title: 'Parts', option: { tab_id: '7' } }
  const tasks = { ...tab, label: 'MyBakes', as: 'true', tab_blob: { ...tab.tab_blob, 2: parts } }
  state.json_TabInfo = { tabs: [tasks] }
  state.json_Tab_buf = state.json_TabInfo
  const outer = openRecordList('MyBakes', { tab: tasks })
  const openNew = (what: string) => {
    formInFront().tap('Add')
    formInFront().type(what)
  }
  openNew('Cake')
  openPages().at(-1)?.el.querySelector<HTMLElement>('.subformButton')?.click()
  openNew('Icing')
  for (const pages of [3, 2, 1]) {
    vi.advanceTimersByTime(1000)
    formInFront().tap('Back')
    expect(openPages()).toHaveLength(pages)
  }
  vi.advanceTimersByTime(1000)
  const items = dataStores
    .getDataStore('MyBakes')
    .all()
    .map(({ item }) => item)
  expect(items).toMatchObject([{ what: 'Cake', 'My Bakes': [{ item: { what: 'Icing' } }] }])
  expect(outer.listPanel.getRow(0)).toBeTruthy()
  expect(state.widgets.MyBakesviewdata).toBe(outer)
})

test('a new record is counted on from the last one', () => {
  dataStores.dataStore_addItem('MyBakes', { what: 'Bun' })
  const list = openRecordList('My Bakes')
  expect(list.getFormData()).toBe(false)
  list.editItem('new')
  expect(list.getFormData()).toBe(false)
  expect(list.getFormData(-1)).toEqual({ what: 'Bun' })
})

test('after a record is deleted, the next tap opens the row that it meets', () => {
  for (const what of ['Bun', 'Rye', 'Pie']) dataStores.dataStore_addItem('MyBakes', { what })
  const list = openRecordList('My Bakes')
  list.editItem(0)
  list.deleteItem()
  list.cancelEditing()
  vi.advanceTimersByTime(700)
  list.listPanel.getRow(0)?.click()
  expect(list.getFormData()).toEqual({ what: 'Rye' })
})

describe('the records of a subform', () => {
  const lines = { ...tab, tab_id: '8', label: 'Order lines' }

  function openLines(title: string, autosave: boolean) {
    const save = vi.fn(() => ({}))
    state.widgets.order = { save } as Widget
    const data: Row[] = []
    const list = openRecordList(title, { tab: lines, parent: 'order', autosave, dataObject: { data } })
    list.editItem('new')
    return { data, list, save }
  }

  test.each([
    ['My Bakes', tab.tab_id],
    ['Lines', lines.tab_id],
  ])('called %s have the form of their namesake, else of the tab that they were given', (title, id) => {
    openLines(title, false)
    const form = Object.values(state.widgets).find((widget) => widget instanceof forms.FormWidget)
    expect(form).toMatchObject({ tab: { tab_id: id } })
    expect(formInFront().input).toBeTruthy()
  })

  test('are saved with their form after each change, when that saves by itself', () => {
    const { data, list, save } = openLines('Lines', true)
    formInFront().type('Rye')
    expect(data).toEqual([{ item: { what: 'Rye' } }])
    expect(save).toHaveBeenLastCalledWith(true)
    list.deleteItem()
    expect(data).toEqual([])
    expect(save).toHaveBeenLastCalledWith(false)
  })
})

test('rows of a group stand together, and a tap opens the right record', () => {
  const data: Row[] = ['Bun', 'Rye', 'Bap'].map((what) => ({ item: { what }, kind: what[0] }))
  const list = openRecordList('My Bakes', { dataObject: { data, dataGrouping: ({ kind }) => String(kind) } })
  const groups = list.listPanel.el.querySelectorAll('.x-list-header')
  expect([...groups].map(({ textContent }) => textContent)).toEqual(['B', 'R'])
  list.listPanel.getRow(1)?.click()
  expect(list.getFormData()).toEqual({ what: 'Bap' })
})

test('in a value picker a tap picks, and a swipe deletes only what the list has stored itself', () => {
  dataStores.dataStore_addItem('names', 'Ann')
  const callback = vi.fn()
  const data: Row[] = [{ item: 'Ann' }]
  for (const dataObject of [{ data }, { dataStore_name: 'names' }]) {
    const { listPanel } = openRecordList('Names', { editMode: 'valuePicker', callback, dataObject })
    listPanel.getRow(0)?.click()
    listPanel.fire('itemswipe', listPanel, 0, listPanel.getRow(0), undefined)
  }
  expect(callback.mock.calls.map(([position]: unknown[]) => position)).toEqual([0, 0])
  expect(data).toHaveLength(1)
  expect(dataStores.getDataStore('names').getCount()).toBe(0)
})

test.each([
  ['Γάτες', 'Σκύλοι', ''],
  ['猫 2026', '犬 2026', '2026'],
  ['❤️', '☀️', ''],
])('%s and %s keep their records apart, and those that older players had in "%s"', (one, other, older) => {
  dataStores.dataStore_addItem(older, { what: 'Μίνα' })
  const itemsOf = (title: string) =>
    sourceOf(title, {}, undefined)
      .rows()
      .map(({ item }) => item)
  sourceOf(one, {}, undefined).save({ what: 'Ρεξ' }, 0)
  expect([one, other].map(itemsOf)).toEqual([[{ what: 'Ρεξ' }], [{ what: 'Μίνα' }]])
})

test('a title with Latin letters names the store that older players and other tabs know', () => {
  const titles = ['Café & Thé', 'PC 貸出', '24/7']
  expect(titles.map((title) => sourceOf(title, {}, undefined).store)).toEqual(['CafTh', 'PC', '247'])
})

test('rows of a service come with the login of their tab, and go with their user', async () => {
  const rows = ['Mill', 'Dairy'].map((name) => Response.json([{ name }]))
  vi.stubGlobal('fetch', () => Promise.resolve(rows.shift()))
  const api = { url: 'https://suppliers.test/' }
  const { panel } = openRecordList('Suppliers', { api, tab: { ...tab, template: '{name}', login_api: '{}' } })
  const sizes = openRecordList('Sizes', { dataObject: { data: [{ item: 'S' }] }, multiSelect: true })
  await vi.advanceTimersByTimeAsync(1000)
  sizes.toggle(sizes.entryOf(sizes.rows[0]!))
  expect(rows).toHaveLength(2)
  local.setItem('login_user', 'ann')
  void protectedStore.setItem('login_password', '')
  for (const name of ['Mill', 'Dairy']) {
    person.changed()
    feature.onUserChange?.({ hasLeft: true })
    vi.advanceTimersByTime(1)
    expect(panel.el.querySelectorAll('.x-list-row')).toHaveLength(0)
    await vi.advanceTimersByTimeAsync(1000)
    expect(panel.el.textContent).toContain(name)
  }
  // What is picked in other lists stays.
  expect(sizes.selection).toHaveLength(1)
})
