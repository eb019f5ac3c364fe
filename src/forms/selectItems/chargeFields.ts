import type { DisplayTemplateItem } from './displayTemplates.ts'

/** A select for a number. */
export function quantity(name: string, title: string, { min, max }: Range): DisplayTemplateItem {
  return { type: 'selectGroup', title, data: { value: name, min, max } }
}

/** A line of HTML: the symbols of currencies are written so. */
export function label(text: string): DisplayTemplateItem {
  return { data: { value: panel('left', text) } }
}

/** Shows the result of a formula. */
export function total(currency: string, formula: Formula): DisplayTemplateItem {
  return { data: { value: panel('right', `Total cost: ${currency}{calc}`) }, option: optionOf(formula) }
}

/** Sends the result of a formula with the form. */
export function hiddenTotal(name: string, formula: Formula): DisplayTemplateItem {
  return { type: 'hidden', data: { value: name }, option: optionOf(formula) }
}

export interface Range {
  min: number
  max: number
}

/**
 * A formula with the values of its names. A text is the name of a field; a name without a value is a field of that name.
 *
 *     ['Cost * Quantity', { Cost: 40, Quantity: 'numAdults' }]
 */
export type Formula = readonly [text: string, values?: Record<string, number | string>]

function panel(side: 'left' | 'right', text: string): string {
  return `<div class="detail_view_title_panel" style="text-align:${side}">${text}</div>`
}

function optionOf([formula, values = {}]: Formula): NonNullable<DisplayTemplateItem['option']> {
  const names = formula.match(/[A-Za-z]\w*/g) ?? []
  const vars = names.map((name) => {
    const value = values[name] ?? name
    return [name, { type: typeof value === 'number' ? 'fixed' : 'field', value }]
  })
  return { equation: { formula, vars: Object.fromEntries(vars) } }
}
