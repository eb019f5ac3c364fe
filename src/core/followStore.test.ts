import { expect, test, vi } from 'vitest'
import { followStore } from './followStore.ts'

test('a page out of the back/forward cache hears once of each change, however late the events of that time come', async () => {
  const tell = vi.fn()
  followStore((key) => key === 'ids', tell)
  const change = (oldValue: string | null, newValue: string) => {
    localStorage.setItem('ids', newValue)
    return new StorageEvent('storage', { key: 'ids', oldValue, newValue })
  }
  window.dispatchEvent(new Event('pagehide'))
  window.dispatchEvent(change(null, '1'))
  const late = change('1', '2')
  await vi.waitUntil(() => performance.now() > late.timeStamp)
  window.dispatchEvent(new Event('pageshow'))
  window.dispatchEvent(late)
  window.dispatchEvent(change('2', '3'))
  expect(tell.mock.calls.flat()).toEqual([
    { key: 'ids', oldValue: null, newValue: '1' },
    { key: 'ids', oldValue: '1', newValue: '2' },
    { key: 'ids', oldValue: '2', newValue: '3' },
  ])
})
