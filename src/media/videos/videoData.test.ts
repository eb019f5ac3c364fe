import { expect, test, vi } from 'vitest'
import { videoData } from './videoData.ts'

test('a reply that is no directory, and none at all, leave the last one in place', async () => {
  const answer = (text?: string) =>
    vi.stubGlobal('fetch', () =>
      text === undefined ? Promise.reject(new Error()) : Promise.resolve(new Response(text)),
    )
  answer('[{ "name": "Tea" }]')
  expect(await videoData.getVideoDirectoryJSON()).toBe(true)
  for (const text of ['', 'null', '<html>', undefined]) {
    videoData.json_VideoDirectory = undefined
    answer(text)
    expect(await videoData.getVideoDirectoryJSON()).toBe(false)
    expect(videoData.json_VideoDirectory).toEqual([{ name: 'Tea' }])
  }
})
