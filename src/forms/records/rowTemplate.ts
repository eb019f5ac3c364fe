import type { TemplateResult } from 'lit-html'
import { openTag } from '../../core/tools/openTag.ts'
import { stringTools } from '../../core/tools/string.ts'
import { templates } from '../../core/tools/template.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { sanitise } from '../../ui/sanitise.ts'
import { plainTitle } from '../plainTitle.ts'
import type { Row } from './types.ts'

/** A row as the builder's template draws it. The template is the owner's; what stands in the records may come from anybody. */
export function rowFrom(template: string, row: Row): TemplateResult {
  return ownerHtml(templates.fill(template, row, harmless))
}

/** Keeps the formatting of a value from outside, and nothing that can act. */
export function harmless(value: string, tag: string): string {
  if (tag) return inTag(value, tag)
  const markup = value.includes('<') && sanitise(value)
  return markup ? new XMLSerializer().serializeToString(markup) : value
}

/** Attributes that lead nowhere: in them, "JavaScript" is a word like any other. */
const plain = /^(alt|aria-.+|class|id|label|lang|placeholder|title)$/i

/** A value for an attribute, which must neither end it nor say more than a text in it could. */
function inTag(value: string, tag: string): string {
  const { name, begun } = openTag(tag)
  if (plain.test(name)) return attributeText(value)
  const before = begun.replace(/^["']/, '')
  const isInScript = /^on/i.test(name) || isScript(before)
  // What stands before may be a part of the address or another one, and the colon may follow in the template.
  if (isScript(value) || (!isInScript && isScript(`${before}${value}:`))) return ''
  if (isInScript) return value.replace(/[^\w. -]/g, codeUnit).replaceAll(' ', '&#32;')
  if (name.toLowerCase() !== 'srcdoc') return attributeText(value)
  // The page in it has tags of its own.
  const page = plainTitle(before.replaceAll('<', '&lt;'))
  return attributeText(openTag(page).tag ? inTag(value, page) : stringTools.escapeHtml(value))
}

/** The owner may have left out the quotes. */
function attributeText(text: string): string {
  return stringTools.escapeHtml(text).replace(/[\s=`]/g, (sign) => `&#${sign.charCodeAt(0)};`)
}

/** As scripts write it inside a text; outside of one it means nothing. */
function codeUnit(sign: string): string {
  return `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`
}

/** Browsers pass over blanks and control characters in such an address; earlier values have their blanks as entities. */
function isScript(address: string): boolean {
  return /^javascript:/i.test(address.replace(/&#\d+;|[\p{C}\s]/gu, ''))
}
