import { expect, test, vi } from 'vitest'
import { videoDirectory } from './videoDirectory.ts'

test('a reply that is no directory, and none at all, leave the last one in place', async () => {
  const answer = (text?: string) =>
    vi.stubGlobal('fetch', () =>
      text === undefined ? Promise.reject(new Error()) : Promise.resolve(new Response(text)),
    )
  answer('[{ "name": "Tea" }]')
  expect(await videoDirectory.getVideoDirectoryJSON()).toBe(true)
  for (const text of ['', 'null', '<html>', undefined]) {
    videoDirectory.json_VideoDirectory = undefined
    answer(text)
    expect(await videoDirectory.getVideoDirectoryJSON()).toBe(false)
    expect(videoDirectory.json_VideoDirectory).toEqual([{ name: 'Tea' }])
  }
})
