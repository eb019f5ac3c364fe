import { html, nothing, type TemplateResult } from 'lit-html'
import { isRecord, recordsIn } from '../core/isRecord.ts'
import { hasError, jsonOf, patience, request, textOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { stringTools } from '../core/tools/string.ts'
import { localTime } from '../ui/localTime.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { videoPlaceholder } from '../ui/videoPlaceholder.ts'
import { readDay } from './days.ts'
import { isClosed, timeslotsOf } from './places.ts'
import type { ContentBlock, EventRecord } from './types.ts'

/** What the owner has written about an event. */
export const eventContent = {
  /** Asks for what did not come with the event, and keeps it there. False when there is no connection. */
  async complete(event: EventRecord): Promise<boolean> {
    if (event.content != null && event.content !== '') return true
    const query = { appcode: settings.appcode, event_id: event.event_id }
    const reply = await request(`${settings.serviceURL}getDynContent.php`, { query, timeout: patience })
    if (textOf(reply) === undefined) return false
    const answer = jsonOf(reply)
    const content = isRecord(answer) && !hasError(answer) ? answer.content : answer
    event.content = Array.isArray(content) ? (content as ContentBlock[]) : []
    return true
  },

  /** Fills the placeholders in the owner's HTML. */
  fill(text: string, event: EventRecord): string {
    const { event_name, bookable } = event
    const day = readDay(event.event_date)
    const slots = isClosed(bookable) ? timeslotsOf(event) : []
    const times = slots.map(({ from, to }) => `<li>${stringTools.escapeHtml(`${from}-${to ?? ''}`)}</li>`)
    const values: Record<string, string> = {
      '[EventDate]': day && localTime.getDate(day),
      '[EventName]': stringTools.escapeHtml(event_name),
      '[TimeSlots]': times.length > 0 ? `<ul>${times.join('')}</ul>` : '',
    }
    return text.replace(/\[(EventDate|EventName|TimeSlots)\]/g, (name) => values[name] ?? '')
  },

  draw(event: EventRecord): TemplateResult {
    return html`${recordsIn<ContentBlock>(event.content).map((block) => draw(block, event))}`
  },
}

function draw(block: ContentBlock, event: EventRecord): TemplateResult | typeof nothing {
  if (block.type === 'html') {
    const text = eventContent.fill(block.content_blob ?? '', event)
    return html`<div class="dynamicResultOverride">${ownerHtml(text)}</div>`
  }
  if (block.type !== 'youtube') return nothing
  const { youtube_url: address, youtube_id: id, youtube_thumb: picture } = block
  return videoPlaceholder({ id, address, picture })
}
