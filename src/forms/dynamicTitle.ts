import { readJson } from '../core/json.ts'
import { resolveApi } from '../core/tools/resolveApi.ts'
import { Panel } from '../screen/index.ts'
import { Toolbar } from '../screen/toolbar.ts'
import type { Reaction } from './bindings.ts'
import type { FormWidget } from './form.ts'
import type { FormValues } from './types.ts'
import type { TypedValue } from './valueTypes.ts'

/** Titles made of the form's values: "Order" and what stands in the field "name". */
export const dynamicTitles = {
  /** Shows the title in the path and in the title bar. A card on the bar keeps the title of the app. */
  update(form: FormWidget): void {
    const page = form.options.isMainTab ? undefined : form.panel.parent
    const bar = page instanceof Panel ? page.docked.find((item) => item instanceof Toolbar) : undefined
    const parts = partsOf(form)
    if (!parts || (!bar && !form.crumbs)) return
    const values = form.getData()
    const title = parts.map((part) => String(valueOf(part, values) ?? '')).join('')
    form.dynamicTitle = title
    form.crumbs?.renameCrumb(title || form.title)
    bar?.setTitle(title || form.title)
  },
}

export function titleOf(form: FormWidget): Reaction | undefined {
  const parts = partsOf(form)
  if (!parts) return undefined
  const reads = parts.flatMap(({ type, value }) => (type === 'field' ? String(value) : []))
  return { reads, react: () => dynamicTitles.update(form) }
}

function partsOf({ tab }: FormWidget): readonly TypedValue[] | undefined {
  const text = tab?.dynamicTitle
  if (!text) return undefined
  const parts = readJson(String(text))
  if (Array.isArray(parts)) return parts as TypedValue[]
  console.warn('error_form_dynamicTitle_parse', text)
  return undefined
}

function valueOf(typed: TypedValue, values: FormValues): unknown {
  const { type, value } = typed
  if (type === 'field') return values[String(value)]
  if (type !== 'app') return value
  return value === 'pass' ? '' : resolveApi.resolveAPI({ typed }).typed
}
