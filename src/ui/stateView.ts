import { html, nothing, type TemplateResult } from 'lit-html'
import { classes } from '../screen/classes.ts'
import { button } from './button.ts'
import './lists.css'
import { localiseText } from './localiseText.ts'

interface StateOptions {
  /** In place of the usual words. */
  text?: string | TemplateResult | undefined
  /** Offers to try again, after a failure. */
  retry?: (() => void) | undefined
}

export const stateWord = localiseText.from('list|text', { case: 'sentence' })

/**
 * What a screen shows in place of content that isn't there: `LoadedList` does it by itself.
 *
 *     panel.setContent(stateView('loading'))
 *     panel.setContent(stateView('failed', { retry: () => load() }))
 */
export function stateView(
  state: 'loading' | 'empty' | 'failed',
  { text, retry }: StateOptions = {},
): TemplateResult {
  if (state === 'loading') {
    const label = typeof text === 'string' ? text : stateWord('loading')
    return html`<div class="state-view" role="status" aria-label=${label}>
      <span class="x-spinner"></span>${text ?? nothing}
    </div>`
  }
  const usual = state === 'failed' ? stateWord('could not be loaded') : stateWord('nothing here yet')
  return html`<div class="state-view state-${state}" role="status">
    <div>${text ?? usual}</div>
    ${retry ? stateButton(localiseText.getText('list|button|try again', { case: 'title' }), retry) : nothing}
  </div>`
}

/** A page button in markup, in the app's own style. */
export function stateButton(text: string, onTap: () => void, own = ''): TemplateResult {
  const cls = `${classes.button} button button-${button.global.toString()} ${own}`
  return html`<button type="button" class=${cls} @click=${onTap}>${text}</button>`
}
