import { ExpressionEvaluator, withoutDust } from '../evaluator.ts'
import { readNumber } from '../prices.ts'

const pathForm =
  /^[A-Za-z_$][\w$]*(\[(\d+|"[^"]*"|'[^']*')\])*(\.[A-Za-z_$][\w$]*(\[(\d+|"[^"]*"|'[^']*')\])*)*$/
const pathSteps = /"([^"]*)"|'([^']*)'|([\w$]+)/g

/** Values inside nested records, by paths from the app's configuration. Only own members count. */
export const objectTools = {
  /**
   * The value at a path like `order.items[0].name`. `items[].price` goes over a list and gives the sum of numbers, the
   * last text or a list of the records; `items[s].price` does so over the records of a sub-form. On a miss: false when
   * strict, else the object itself.
   */
  evalPath(object: unknown, path: unknown, strict = false): unknown {
    const miss = strict ? false : object
    if (typeof path !== 'string' || typeof object !== 'object' || object === null) return miss
    const full = path.replace('[s].', '[].item.')
    const mark = full.indexOf('[]')
    if (mark > 0) {
      const list = objectTools.evalPath(object, full.slice(0, mark), true)
      if (Array.isArray(list)) return gather(list, full.slice(mark + 2).replace(/^\./, ''), strict)
    }
    if (!pathForm.test(full)) return miss
    const steps = Array.from(full.matchAll(pathSteps), (step) => step[1] ?? step[2] ?? step[3] ?? '')
    const value = valueAt(object, steps)
    return value === undefined ? miss : value
  },

  /** The value at a path of names joined by points; null when there is none, or none of the expected type. */
  getProperty(object: unknown, path: string, options: { expectedType?: string } = {}): unknown {
    const value = path ? (valueAt(object, path.split('.')) ?? null) : null
    return options.expectedType && typeof value !== options.expectedType ? null : value
  },

  /** The first element of a list or record whose value at the path meets a condition like `value == 3`, else false. */
  findItemWithPropertyValue(items: unknown, path: string, condition: string): unknown {
    for (const item of Object.values(items ?? {}) as unknown[]) {
      const value = valueAt(item, path.split('.'))
      if (value === undefined) continue
      const result = ExpressionEvaluator.evaluate(condition, { value })
      if (result === undefined) console.error('resolveResponse_eval_failure', condition)
      if (result) return item
    }
    return false
  },
}

function valueAt(object: unknown, steps: string[]): unknown {
  let value = object
  for (const step of steps) {
    if (value == null || !Object.hasOwn(value, step)) return undefined
    value = (value as Record<string, unknown>)[step]
  }
  return value
}

/** One value from the values that a list's elements have at a path. */
function gather(list: unknown[], path: string, strict: boolean): unknown {
  const records: unknown[] = []
  let sum = 0
  let text: string | undefined
  for (const element of list) {
    const value = objectTools.evalPath(element, path, strict)
    if (value === false) {
      if (strict) return false
    } else if (typeof value === 'object' && value !== null) records.push(value)
    else if (typeof value === 'string' && Number.isNaN(Number(value))) {
      text = value
      // People write "12,50" and "1,250.00".
      sum += readNumber(value) ?? 0
    } else sum += Number(value)
  }
  if (records.length > 0) return records
  // The only one stays as it was written.
  const mayBeText = (sum === 0 && readNumber(text) === undefined) || list.length === 1
  return mayBeText && text !== undefined ? text : withoutDust(sum)
}
