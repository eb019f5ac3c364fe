import { expect, test, vi } from 'vitest'
import { Analytics } from '../services/analytics.ts'
import { queue, requestQueue } from '../services/queue.ts'
import { leaving } from './leaving.ts'

test('nothing of the app that is left comes back into the store before the page has gone', async () => {
  requestQueue.start()
  await vi.waitFor(() => expect(queue.ajaxQueue?.key).toBeTruthy())
  Analytics.trackTabSwitch('Home', '1')
  expect(localStorage).toHaveLength(1)
  const deleteDatabase = vi.fn()
  vi.stubGlobal('indexedDB', { deleteDatabase })
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  leaving.exitAppPreview()
  expect(reload).toHaveBeenCalledOnce()
  Analytics.trackTabSwitch('Menu', '2')
  queue.ajaxQueue?.process()
  expect(localStorage).toHaveLength(0)
  expect(deleteDatabase).toHaveBeenCalledWith('playerPhotos')
})
