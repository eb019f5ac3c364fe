import { html } from 'lit-html'
import { beforeEach, expect, test, vi } from 'vitest'
import { List, Panel, Store, type ListConfig } from './index.ts'

beforeEach(() => {
  document.body.replaceChildren()
})

interface Dish {
  name: string
}

function show(store: Store<Dish>, config: Partial<ListConfig<Dish>> = {}) {
  const list = new List<Dish>({ store, row: ({ name }) => name, ...config })
  new Panel({ fullscreen: true, items: [list] }).show()
  return list
}

test('a change of one record, or records at the end, leave the other rows alone', () => {
  const tea = { name: 'Tea' }
  const store = new Store([tea, { name: 'Scone' }])
  const list = show(store, { rowCls: ({ name }) => name.toLowerCase() })
  const first = list.getRow(0)
  list.select(0)

  tea.name = 'Coffee'
  store.update(tea)
  store.add({ name: 'Cake' })
  expect(list.getRow(0)).toBe(first)
  expect(first?.textContent).toBe('Coffee')
  expect(first?.className).toBe('x-list-row coffee x-list-row-selected')
  expect(list.getRow(2)?.textContent).toBe('Cake')
})

test('a tapped row is marked for a moment', () => {
  vi.useFakeTimers()
  const onTap = vi.fn()
  const list = show(new Store([{ name: 'Tea' }]), { onTap })
  const row = list.getRow(0)
  row?.click()
  expect(onTap).toHaveBeenCalledWith({ name: 'Tea' }, 0, row)
  expect(row?.className).toContain('selected')
  vi.advanceTimersByTime(500)
  expect(row?.className).not.toContain('selected')
  vi.useRealTimers()
})

test('a row may hold controls: they and the row are reached apart', () => {
  const onTap = vi.fn()
  const list = show(new Store([{ name: 'Scone' }]), {
    onTap,
    row: ({ name }) => html`<b>${name}</b> <i>£2.00</i> <button>Remove</button>`,
  })
  const row = list.getRow(0)
  expect(row?.closest('[role=button], [tabindex]')).toBeNull()
  row?.querySelector('button')?.click()
  expect(onTap).not.toHaveBeenCalled()

  const opener = row?.querySelector<HTMLElement>('[role=button]')
  expect(opener?.getAttribute('aria-label')).toBe('Scone £2.00')
  opener?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  row?.querySelector('b')?.click()
  expect(onTap).toHaveBeenCalledTimes(2)
})
