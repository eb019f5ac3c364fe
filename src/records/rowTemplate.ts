import type { TemplateResult } from 'lit-html'
import { stringTools } from '../core/tools/string.ts'
import { templates } from '../core/tools/template.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { sanitise } from '../ui/sanitise.ts'
import type { Row } from './types.ts'

/** A row as the builder's template draws it. The template is the owner's; what stands in the records may come from anybody. */
export function rowFrom(template: string, row: Row): TemplateResult {
  return ownerHtml(templates.fill(template, row, harmless))
}

/** Keeps the formatting of a value from outside, and nothing that can act. */
export function harmless(value: string, isInsideTag: boolean): string {
  if (isInsideTag) return isScript(value) ? '' : stringTools.escapeHtml(value)
  const markup = value.includes('<') && sanitise(value)
  return markup ? new XMLSerializer().serializeToString(markup) : value
}

/** Browsers pass over blanks and control characters in such an address. */
function isScript(address: string): boolean {
  return /^javascript:/i.test(address.replace(/[\p{C}\s]/gu, ''))
}
