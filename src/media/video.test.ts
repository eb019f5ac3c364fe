import { expect, test, vi } from 'vitest'
import { contentHooks } from '../shell/contentActions.ts'
import { video } from './video.ts'
import { createVideo } from './videoElement.ts'

test.each([
  ['plays at once where the user has tapped', true],
  ['is silent when the user has gone back meanwhile', false],
])('a film that has been looked up %s', (_, isThere) => {
  document.body.innerHTML = '<div class="youtubevideo" data-ytid="tea"></div>'
  const place = document.querySelector<HTMLElement>('.youtubevideo')!
  place.getClientRects = () => (place.isConnected ? [{}] : []) as unknown as DOMRectList
  const lookUp = vi.spyOn(video, 'getYoutubeVideoTag').mockReturnValue()
  video.replaceYoutubeVideos({ videoId: 'tea', autoplay: true })
  const [{ autoplay }, found] = lookUp.mock.lastCall!
  if (!isThere) place.remove()
  const film = Object.assign(document.createElement('video'), { autoplay })
  found(film)
  expect(place.contains(film)).toBe(true)
  expect(film.autoplay).toBe(isThere)
})

test('a film that starts silences the one before on its page', () => {
  const [first, second] = ['tea.mp4', 'soup.mp4'].map((url) => createVideo({ url, autoplay: false }))
  document.body.replaceChildren(first!, second!)
  const pauses = [first, second].map((film) => vi.spyOn(film!, 'pause'))
  second!.dispatchEvent(new Event('play'))
  expect(pauses.map((pause) => pause.mock.calls.length)).toEqual([1, 0])
})

test.each([
  ['https://m.youtube.com/watch?v=a-b_c123456', true],
  ['https://youtube.com/shorts/a-b_c123456', true],
  ['https://films.example/youtube.com/tea.mp4', false],
])('whether %s is a page of YouTube, and no film: %s', (videoUrl, isPage) => {
  const open = vi.spyOn(contentHooks, 'openChildBrowser').mockReturnValue(undefined)
  const play = vi.spyOn(video, 'showWebPlayer').mockReturnValue()
  video.show({ videoUrl })
  expect([open.mock.calls.length, play.mock.calls.length]).toEqual(isPage ? [1, 0] : [0, 1])
})
