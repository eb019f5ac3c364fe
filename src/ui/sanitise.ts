import createPurifier from 'dompurify'

/** Elements that feeds may use. Others are taken out; their content stays. */
const elements =
  'a abbr b big blockquote br caption center cite code col colgroup dd del div dl dt em figcaption figure font h1 h2 h3 h4 ' +
  'h5 h6 hr i img ins li ol p pre q s section small span strike strong sub sup table tbody td tfoot th thead tr u ul'

/** Elements that are taken out with all they hold. */
const dropped = 'script style template iframe object embed noscript title textarea select svg math'

const attributes =
  'align alt bgcolor border cellpadding cellspacing color colspan dir face height href lang rowspan size src start style title valign width'

/** Looks that stay in their own place: nothing may lie over the player's screens. */
const looks =
  /^(color|background-color|font|font-(family|size|style|weight)|line-height|text-(align|decoration|indent|transform)|vertical-align|white-space|(max-)?width|(padding|border)(-(top|right|bottom|left))?(-(color|style|width))?|border-collapse)$/

const purifier = createPurifier(window)

purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
  const { attrName: name, attrValue: value } = attribute
  if (name === 'href' || name === 'src') attribute.keepAttr = isHarmless(value, element.localName)
  if (name !== 'style') return
  attribute.attrValue = harmlessLooks(element as HTMLElement)
  attribute.keepAttr = attribute.attrValue !== ''
})

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.localName !== 'a') return
  // The page is the player: a link must not replace it.
  element.setAttribute('target', '_blank')
  element.setAttribute('rel', 'noopener noreferrer')
  // Nor does it tell a stranger's page who the user is.
  element.setAttribute('data-outside', '')
})

/** Makes HTML from outside harmless: formatting, tables, pictures and links stay. */
export function sanitise(
  text: string,
  more: { elements?: string[]; attributes?: string[] } = {},
): DocumentFragment | null {
  return purifier.sanitize(text, {
    RETURN_DOM_FRAGMENT: true,
    ALLOWED_TAGS: [...elements.split(' '), ...(more.elements ?? [])],
    ALLOWED_ATTR: [...attributes.split(' '), ...(more.attributes ?? [])],
    ALLOW_ARIA_ATTR: false,
    ALLOW_DATA_ATTR: false,
    FORBID_CONTENTS: dropped.split(' '),
  })
}

function harmlessLooks({ style }: HTMLElement): string {
  const kept = document.createElement('i').style
  for (const property of Array.from(style)) {
    const value = style.getPropertyValue(property)
    if (looks.test(property) && !/url\(/i.test(value)) kept.setProperty(property, value)
  }
  return kept.cssText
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
