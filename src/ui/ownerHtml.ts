import { html, nothing, noChange, render, type TemplateResult } from 'lit-html'
import { AsyncDirective, directive } from 'lit-html/async-directive.js'
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js'
import type { SentText } from '../core/tools/string.ts'

/** Pieces whose style sheets have been narrowed, by their text. */
const contained = new Map<string, string>()

/**
 * HTML written by the app's owner in the builder, with all that it can do. No other place sets HTML: what comes from
 * elsewhere is escaped by the templates or goes through `feedHtml`. Its style sheets reach no further than itself.
 */
export function ownerHtml(text: SentText): TemplateResult {
  return html`${text ? unsafeHTML(containStyles(String(text))) : nothing}`
}

/**
 * HTML from outside feeds, and texts in which a server may send some: formatting stays, whatever can act is gone. The
 * sanitiser comes when it is first needed; until then, and without a connection, the text stands there without its markup.
 */
export function feedHtml(text: string | null | undefined): TemplateResult {
  return html`${text && /[<&]/.test(text) ? harmless(text) : text}`
}

/** The markup that a template makes, for code outside that wants text. */
export function markupOf(template: TemplateResult): string {
  const place = document.createElement('div')
  render(template, place)
  return place.innerHTML
}

let sanitiser: typeof import('./sanitise.ts') | undefined

/** Fetches the sanitiser ahead of its first use. */
export async function loadSanitiser(): Promise<void> {
  sanitiser ??= await import('./sanitise.ts')
}

const harmless = directive(
  class extends AsyncDirective {
    private shown: string | undefined

    render(text: string): unknown {
      if (text === this.shown) return noChange
      this.shown = text
      if (sanitiser) return sanitiser.sanitise(text)
      loadSanitiser().then(
        () => {
          if (this.shown === text) this.setValue(sanitiser?.sanitise(text))
        },
        (error: unknown) => console.warn('Markup from outside is shown as plain text', error),
      )
      return html`<span style="white-space: pre-line">${plainText(text)}</span>`
    }
  },
)

const blocks = 'blockquote, div, dd, dt, h1, h2, h3, h4, h5, h6, li, p, tr'

/** The words of a piece of HTML, with its line breaks. */
function plainText(markup: string): string {
  const { body } = new DOMParser().parseFromString(markup.replace(/\s+/g, ' '), 'text/html')
  for (const silent of body.querySelectorAll('script, style, template, noscript, title')) silent.remove()
  for (const line of body.querySelectorAll('br')) line.replaceWith('\n')
  for (const block of body.querySelectorAll(blocks)) block.append('\n')
  return (body.textContent ?? '').trim()
}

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
