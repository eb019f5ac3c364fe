/** Elements that feeds may use. Others are taken out; their content stays. */
const elements = new Set(
  (
    'a abbr b big blockquote br caption center cite code col colgroup dd del div dl dt em figcaption figure font h1 h2 h3 h4 ' +
    'h5 h6 hr i img ins li ol p pre q s section small span strike strong sub sup table tbody td tfoot th thead tr u ul'
  ).split(' '),
)

/** Elements that go with all they hold. */
const dropped = 'script, style, template, iframe, object, embed, noscript, title, textarea, select, svg, math'

const attributes = new Set(
  'align alt bgcolor border cellpadding cellspacing color colspan dir face height href lang rowspan size src start style title valign width'.split(
    ' ',
  ),
)

/** Looks that stay in their own place: nothing may lie over the player's screens. */
const looks =
  /^(color|background-color|font|font-(family|size|style|weight)|line-height|text-(align|decoration|indent|transform)|vertical-align|white-space|(max-)?width|(padding|border)(-(top|right|bottom|left))?(-(color|style|width))?|border-collapse)$/

/**
 * HTML from outside, made harmless: formatting, tables, pictures and links stay. What comes out is made of new elements,
 * not of text that a browser would read once more.
 */
export function sanitise(text: string): DocumentFragment {
  const { body } = new DOMParser().parseFromString(text, 'text/html')
  for (const element of body.querySelectorAll(dropped)) element.remove()
  const result = document.createDocumentFragment()
  copyChildren(body, result)
  return result
}

function copyChildren(from: Node, to: Node): void {
  for (const node of from.childNodes) {
    if (node.nodeType === Node.TEXT_NODE) to.appendChild(document.createTextNode(node.nodeValue ?? ''))
    else if (node instanceof Element || node.nodeType === Node.ELEMENT_NODE) {
      const copy = copyElement(node as HTMLElement)
      copyChildren(node, copy ? to.appendChild(copy) : to)
    }
  }
}

function copyElement(element: HTMLElement): HTMLElement | undefined {
  const name = element.localName
  if (!elements.has(name)) return undefined
  const copy = document.createElement(name)
  for (const attribute of element.attributes) {
    if (!attributes.has(attribute.name)) continue
    if (attribute.name === 'style') copyLooks(element, copy)
    else if (!['href', 'src'].includes(attribute.name) || isHarmless(attribute.value, name)) {
      copy.setAttribute(attribute.name, attribute.value)
    }
  }
  if (name === 'a') {
    // The page is the player: a link must not replace it.
    copy.setAttribute('target', '_blank')
    copy.setAttribute('rel', 'noopener noreferrer')
  }
  return copy
}

function copyLooks(from: HTMLElement, to: HTMLElement): void {
  for (const property of Array.from(from.style)) {
    const value = from.style.getPropertyValue(property)
    if (looks.test(property) && !/url\(/i.test(value)) to.style.setProperty(property, value)
  }
}

function isHarmless(address: string, element: string): boolean {
  if (element === 'img' && /^data:image\/(png|jpe?g|gif|webp);/i.test(address)) return true
  try {
    const { protocol } = new URL(address, 'https://relative.invalid')
    return ['http:', 'https:', ...(element === 'a' ? ['mailto:', 'tel:', 'sms:'] : [])].includes(protocol)
  } catch {
    return false
  }
}
