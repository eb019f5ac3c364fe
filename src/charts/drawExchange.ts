import { html, nothing, type TemplateResult } from 'lit-html'
import { feedHtml } from '../ui/ownerHtml.ts'
import type { Exchange } from './history.ts'
import { hasChart, readAnswer } from './service.ts'

/** A question with its answer. One without words, or whose answer can't be read, leaves no trace. */
export function drawExchange(
  { question, reply, time }: Exchange,
  openReport: () => void,
): TemplateResult | typeof nothing {
  const answer = readAnswer(reply)
  if (!question || !answer?.introduction) return nothing
  const arrow = html`<button
    type="button"
    class="chart_arrow"
    aria-label="Show the chart"
    @click=${openReport}
  ></button>`
  return html`<div class="chart_exchange">
    <div class="chart_time">${time}</div>
    <div class="chart_question">${question}</div>
    ${hasChart(answer) ? arrow : nothing}
    <div class="chart_answer">${feedHtml(String(answer.introduction))}</div>
  </div>`
}

/** Asks how good the newest answer is. */
export function drawRating(rate: (isGood: boolean) => void): TemplateResult {
  const thumb = (isGood: boolean) =>
    html`<button
      type="button"
      class="chart_thumb ${isGood ? 'chart_thumb_up' : 'chart_thumb_down'}"
      aria-label=${isGood ? 'Good' : 'Bad'}
      @click=${() => rate(isGood)}
    ></button>`
  return html`<span>Rate this response:</span>${thumb(true)}${thumb(false)}`
}
