import { expect, test, vi } from 'vitest'
import { state } from '../../core/state.ts'
import { videoDirectory } from './videoDirectory.ts'

test('a reply that is no directory, and none at all, leave the last one in place', async () => {
  const answer = (text?: string) =>
    vi.stubGlobal('fetch', () =>
      text === undefined ? Promise.reject(new Error()) : Promise.resolve(new Response(text)),
    )
  answer('[{ "name": "Tea" }]')
  expect(await videoDirectory.getVideoDirectoryJSON()).toBe(true)
  for (const text of ['', 'null', '<html>', undefined]) {
    state.json_VideoDirectory = undefined
    answer(text)
    expect(await videoDirectory.getVideoDirectoryJSON()).toBe(false)
    expect(state.json_VideoDirectory).toEqual([{ name: 'Tea' }])
  }
})
