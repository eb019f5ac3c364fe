const contained = new Map<string, string>()

/**
 * Keeps the style sheets in a piece of HTML to that piece: "body" then means the piece itself. The text stays as it is
 * when it brings no styles.
 */
export function containStyles(html: string): string {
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
