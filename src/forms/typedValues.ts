import { isRecord } from '../core/isRecord.ts'
import { objectTools } from '../core/tools/object.ts'
import { resolveApi } from '../core/tools/resolveApi.ts'
import { stringTools } from '../core/tools/string.ts'
import { templates } from '../core/tools/template.ts'
import type { FormParent, FormValues } from './types.ts'
import type { TypedValue, TypedValues } from './valueTypes.ts'

/** What typed values need of a form. */
export interface ValueForm {
  getData(): FormValues
  /** What it keeps of its replies, by their paths. */
  apiStore: Record<string, unknown>
  parent?: FormParent | undefined
}

/** Where the values of one map are looked up. Templates read it by these names. */
interface ValueSources {
  readonly formValues: FormValues
  readonly responseData: unknown
}

/** Finds the values that the app's configuration describes: parameters, conditions, variables of formulas, messages. */
export const typedValues = {
  /** The form's data are gathered once, when a value first needs them. */
  sources(form: ValueForm, responseData?: unknown): ValueSources {
    let gathered: FormValues | undefined
    return {
      get formValues() {
        return (gathered ??= form.getData())
      },
      responseData,
    }
  },

  /** One value; false when there is none. */
  resolve(form: ValueForm, typed: TypedValue, sources: ValueSources = typedValues.sources(form)): unknown {
    const value = find(form, typed, sources) ?? false
    return value === false || value === '' ? value : stringTools.applyFormats(value, typed.format)
  },

  /**
   * The values of a map, by name, or of a list, by position; false when there is no map. What is missing is an empty
   * text, or false when `strict`.
   *
   *     typedValues.resolveAll(form, { email: { type: 'field', value: 'contact.email' } })
   */
  resolveAll(form: ValueForm, map: TypedValues | null | undefined, strict = false): FormValues | false {
    if (!map) return false
    const sources = typedValues.sources(form)
    const values: FormValues = {}
    for (const [name, typed] of Object.entries(map)) {
      const found = typedValues.resolve(form, typed, sources)
      const value = strict || found || found === 0 ? found : ''
      if (typed.array_syntax && Array.isArray(value)) spread(values, name, typed.array_syntax, value)
      else values[name] = value
    }
    return values
  },

  /** The names of the form's fields that a map may read: "items[s].price" and `items`. */
  fieldsIn(map: TypedValues | null | undefined): string[] {
    const names = Object.values(map ?? {}).flatMap((typed: TypedValue) =>
      typed.type === 'field' ? [String(typed.value), String(typed.value).replace(/[[.].*$/s, '')] : [],
    )
    return [...new Set(names)]
  },
}

function find(form: ValueForm, typed: TypedValue, sources: ValueSources): unknown {
  const { type, value } = typed
  switch (type) {
    case 'app':
      return resolveApi.resolveAPI({ value: typed }).value
    case 'field':
      return valueAt(sources.formValues, String(value))
    case 'template':
      return templates.fill(String(value), sources)
    case 'store':
      return pick(kept(form, String(value)), typed.findInArray)
    case 'fixed':
      return value
    default:
      return undefined
  }
}

/** What was kept of a reply; "__parent" leads to what the parent form keeps. */
function kept({ apiStore, parent }: Pick<ValueForm, 'apiStore' | 'parent'>, path: string): unknown {
  if (!path.startsWith('__parent.')) return valueAt(apiStore, path)
  const rest = path.slice('__parent.'.length)
  return parent?.apiStore ? kept(parent as ValueForm, rest) : false
}

/**
 * The value of a name, or what a path that begins with one leads to. Names may look like anything: those of fields have
 * blanks, and a value of a reply is kept under its whole path.
 */
function valueAt(values: Record<string, unknown>, path: string): unknown {
  const leadsOn = (name: string) => path.startsWith(name) && /^[.[]/.test(path.slice(name.length))
  const name = Object.hasOwn(values, path) ? path : Object.keys(values).find(leadsOn)
  if (name === undefined) return false
  return objectTools.evalPath({ value: values[name] }, `value${quoteNames(path.slice(name.length))}`, true)
}

/** Paths take names with blanks only in quotes: "[s].unit price" becomes `[].item["unit price"]`. */
function quoteNames(path: string): string {
  const quote = (step: string, name: string) => (/\W/.test(name) ? `["${name}"]` : step)
  return path.replace('[s].', '[].item.').replace(/\.([^.[\]]+)/g, quote)
}

function pick(value: unknown, rule: TypedValue['findInArray']): unknown {
  if (!rule || typeof value !== 'object' || value === null) return value
  return objectTools.findItemWithPropertyValue(value, rule.path, rule.condition)
}

function spread(values: FormValues, name: string, syntax: string, list: readonly unknown[]): void {
  for (const [position, element] of list.entries()) {
    const start = name + syntax.replace('x', String(position))
    for (const [member, value] of Object.entries(isRecord(element) ? element : {}))
      values[start + member] = value
  }
}
