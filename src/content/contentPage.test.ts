import { expect, test } from 'vitest'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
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
