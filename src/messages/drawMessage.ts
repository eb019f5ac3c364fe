import { html, nothing, type TemplateResult } from 'lit-html'
import { feedHtml } from '../ui/ownerHtml.ts'
import { sides } from './exchange.ts'
import { messageCentre } from './messageCentre.ts'
import type { MessageCentreMessage, Side } from './types.ts'

/** One message as its reader sees it: own ones at the right, those of the other side at the left. */
export function drawMessage(
  message: MessageCentreMessage,
  reader: Side,
  remove: (message: MessageCentreMessage) => void,
): TemplateResult | typeof nothing {
  const { message_body: body, message_type: writer, message_attachment: file } = message
  const isOwn = writer === reader
  if (!isOwn && writer !== sides.other(reader)) return nothing
  const hasFile = !isOwn && file && file !== 'null'
  return html`<div class="message_row ${isOwn ? 'message_own' : ''}">
    <button
      type="button"
      class="icon_basket_delete"
      aria-label="Delete message"
      @click=${() => remove(message)}
    ></button>
    <div class="message_bubbles">
      ${hasFile ? fileBubble(file) : nothing}
      ${body || isOwn ? html`<div class="message_bubble">${feedHtml(withSigns(body))}</div>` : nothing}
    </div>
  </div>`
}

/**
 * Bodies are markup, but people type "a<b" and "Ann <ann@wrenfold.example>": a "<" without its ">" begins no tag, nor does
 * one in front of an address.
 */
function withSigns(body: string): string {
  return body.replace(/<(?![^\s<>@.]*(?:\s[^<]*)?>)/g, '&lt;')
}

function fileBubble(address: string): TemplateResult {
  const open = () => messageCentre.showMessageAttachment(address)
  return html`<button type="button" class="message_bubble message_file" @click=${open}>
    Tap to view
    <span class="message_file_name">${address.split('/').at(-1)}</span>
  </button>`
}
