import { html, nothing, noChange, type TemplateResult } from 'lit-html'
import { Directive, directive } from 'lit-html/directive.js'
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js'
import { sanitise } from './sanitise.ts'

/** Pieces whose style sheets have been narrowed, by their text. */
const contained = new Map<string, string>()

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

/**
 * Keeps the style sheets in a piece of HTML to that piece: "body" then means the piece itself. The text stays as it is
 * when it brings no styles.
 */
function containStyles(html: string): string {
  if (!/<style/i.test(html)) return html
  let result = contained.get(html)
  if (result === undefined) {
    result = contain(html, `owner_page_${contained.size}`)
    contained.set(html, result)
  }
  return result
}

function contain(html: string, name: string): string {
  // Its own document: sheets are read there without any effect on the page.
  const { body } = document.implementation.createHTMLDocument('')
  body.innerHTML = html
  for (const style of body.querySelectorAll('style')) {
    const rules = [...(style.sheet?.cssRules ?? [])]
    rules.forEach((rule) => narrow(rule, `:where(.${name})`))
    style.textContent = rules.map((rule) => rule.cssText).join('\n')
  }
  return `<div class="owner_page ${name}">${body.innerHTML}</div>`
}

function narrow(rule: CSSRule, scope: string): void {
  if ('selectorText' in rule) {
    const selectors = String(rule.selectorText).split(/,(?![^(]*\))/)
    rule.selectorText = selectors.map((selector) => within(selector.trim(), scope)).join(', ')
  } else if ('cssRules' in rule) {
    for (const inner of rule.cssRules as CSSRuleList) narrow(inner, scope)
  }
}

function within(selector: string, scope: string): string {
  const [page = ''] = /^(?:(?:html|:root)(?![\w-])[\s>]*)?(?:body(?![\w-]))?/.exec(selector) ?? []
  const rest = selector.slice(page.length)
  return page.endsWith('body') ? scope + rest : `${scope} ${rest}`
}
