import { render } from 'lit-html'
import { expect, test, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { videoPlaceholder } from '../ui/videoPlaceholder.ts'
import { contentPage } from './contentPage.ts'

test.each([
  ['#000000', '#FFFFFF'],
  [undefined, '#222222'],
  [false, '#222222'],
])('on a tab whose own colour is %s, text is %s', (bg, colour) => {
  state.json_AppearanceInfo = { page_colour: '#ffffff', page_text_colour: '#222222' }
  const tab = { tab_id: '1', tab_parent_id: '0', name: 'blobview', label: 'Story', bg } as Tab
  const { bodyStyle } = contentPage.describe('blobview', 'Story', 0, '1', tab)
  expect(bodyStyle).toContain(` color: ${colour}`)
})

test('a tap plays the video of another page once, also after a content page has bound all videos', () => {
  calls.showVideo = vi.fn()
  render(videoPlaceholder({ id: 'tea', address: null, picture: null }), document.body)
  contentPage.bindVideos()
  document.querySelector<HTMLElement>('.youtubevideo')?.click()
  expect(calls.showVideo).toHaveBeenCalledExactlyOnceWith({
    directUrl: false,
    youtubeId: 'tea',
    youtubeUrl: false,
  })
})
