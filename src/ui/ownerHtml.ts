import { html, nothing, noChange, type TemplateResult } from 'lit-html'
import { Directive, directive } from 'lit-html/directive.js'
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js'
import { containStyles } from './ownerStyles.ts'
import { sanitise } from './sanitise.ts'

/**
 * HTML written by the app's owner in the builder, with all that it can do. No other place sets HTML: what comes from
 * elsewhere is escaped by the templates or goes through `feedHtml`. Its style sheets reach no further than itself.
 */
export function ownerHtml(text: string | null | undefined): TemplateResult {
  return html`${text ? unsafeHTML(containStyles(text)) : nothing}`
}

/** HTML from outside feeds, and texts in which a server may send some: formatting stays, whatever can act is gone. */
export function feedHtml(text: string | null | undefined): TemplateResult {
  return html`${harmless(text ?? '')}`
}

const harmless = directive(
  class extends Directive {
    private shown: string | undefined

    render(text: string): unknown {
      if (text === this.shown) return noChange
      this.shown = text
      return sanitise(text)
    }
  },
)
