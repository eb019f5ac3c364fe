import { classes } from '../../screen/classes.ts'

/**
 * Whom a rule is for, what it sets, and whether it holds (it does when nothing is said). A property that ends with "!"
 * wins over all without it.
 */
export type Rule = [target: string, properties: Record<string, string | number | null>, condition?: boolean]

/** The selectors of the screen layer's elements. */
export const on = Object.fromEntries(
  Object.entries(classes).map(([name, cls]) => [name, `.${cls}`]),
) as Record<keyof typeof classes, string>

/** Puts rules on the page, after those that are there. They stand outside any layer, so they win over the style sheets. */
export function addRules(rules: readonly Rule[]): HTMLStyleElement {
  const style = document.createElement('style')
  style.textContent = rules
    .filter(([, , condition = true]) => condition)
    .map(([target, properties]) => `${target} { ${declarations(properties)} }`)
    .join('\n')
  document.head.append(style)
  return style
}

export function declarations(properties: Rule[1]): string {
  return Object.entries(properties)
    .filter(([, value]) => value !== null)
    .map(([name, value]) =>
      name.endsWith('!') ? `${name.slice(0, -1)}: ${value} !important;` : `${name}: ${value};`,
    )
    .join(' ')
}
