import { expect, test, vi } from 'vitest'
import { deviceStore } from '../core/deviceStore.ts'
import { alerts } from '../ui/alerts.ts'
import { toast } from '../ui/toast.ts'
import { favourites } from './favourites.ts'

test('a page counts as a favourite only once it is stored', () => {
  const told = vi.spyOn(toast, 'af_notify')
  const sorry = vi.spyOn(alerts, 'alertSorry')
  const full = vi.spyOn(deviceStore, 'setItem').mockImplementation(() => {
    throw new Error('Full')
  })
  favourites.add('blobview-1_7')
  expect([told.mock.calls.length, sorry.mock.calls.length]).toEqual([0, 1])
  full.mockRestore()
  favourites.add('blobview-1_7')
  expect([told.mock.calls.length, sorry.mock.calls.length]).toEqual([1, 1])
})
