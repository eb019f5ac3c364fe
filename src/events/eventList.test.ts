import { expect, test, vi } from 'vitest'
import type { List } from '../screen/index.ts'
import { EventsWidget } from './eventList.ts'
import './events.ts'
import type { Repository } from './repository.ts'

test('a day is first looked for in what is known, and asked for at a pull, also when it has no events', async () => {
  const getData = vi.fn(() => Promise.resolve([]))
  const repository = { getData } as object as Repository
  const { panel } = new EventsWidget({ repository, forDay: '2030-03-05' })
  panel.show()
  await vi.waitFor(() => expect(getData).toHaveBeenCalledOnce())
  const [list] = panel.items as List<object>[]
  await new Promise<void>((done) => list?.config.onPull?.(done))
  const forced = (forceReload: boolean) => [expect.objectContaining({ forceReload })]
  expect(getData.mock.calls).toEqual([forced(false), forced(true)])
})
