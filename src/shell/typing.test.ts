import { html } from 'lit-html'
import { expect, test, vi } from 'vitest'
import { Panel } from '../screen/index.ts'
import { makeRoomForTyping } from './typing.ts'

test('a bar rises above the home indicator only behind the tap that takes the focus from its field', async () => {
  const bar = new Panel({ cls: 'content_footer_bar_plus', content: html`<textarea></textarea>` })
  const panel = new Panel({ dockedItems: [bar] })
  document.body.append(panel.el)
  makeRoomForTyping(panel)
  const field = bar.el.querySelector('textarea')!
  field.focus()
  field.blur()
  expect(bar.hasCls('content_footer_bar_plus')).toBe(false)
  await vi.waitFor(() => expect(bar.hasCls('content_footer_bar_plus')).toBe(true))
})
