import { expect, test, vi } from 'vitest'
import { video } from '../video.ts'
import { videoData } from './videoData.ts'
import { videoDirectory } from './videoDirectory.ts'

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

test.each([
  ['Part #1.mp4', 'Part %231.mp4'],
  ['100% yoga.mp4', '100%25 yoga.mp4'],
  ['tea%20time.mp4?v=2', 'tea%20time.mp4?v=2'],
  ['tea.mp4#t=10.5', 'tea.mp4#t=10.5'],
])('the film "%s" lies at "%s"', (file, address) => {
  const show = vi.spyOn(video, 'show').mockReturnValue()
  videoDirectory.showVideoDirectoryPlayer('', file)
  expect(String(show.mock.lastCall?.[0].videoUrl).split('/videos/')[1]).toBe(address)
})
