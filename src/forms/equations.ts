import { Amount, ExpressionEvaluator } from '../core/evaluator.ts'
import { readNumber } from '../core/prices.ts'
import { TextField } from '../screen/fields.ts'
import type { Reaction } from './bindings.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { isNumeric } from './sending/validation.ts'
import { typedValues } from './typedValues.ts'
import type { FormValues } from './types.ts'
import type { TypedValue } from './valueTypes.ts'

/**
 * Fields whose value is a formula over others, and headers that show one:
 *
 *     { formula: 'guests * 4.5', vars: { guests: { type: 'field', value: 'guests' } } }
 */
export const equations = {
  /** A strict one keeps its value while a variable is missing. */
  calculate(form: FormWidget, field: FormField): void {
    const { equation, dp } = field.option
    if (!equation?.formula || field.emptied) return
    const values = typedValues.resolveAll(form, equation.vars, equation.strict) || {}
    if (equation.strict && Object.values(values).includes(false)) return
    // What nobody asks for costs nothing.
    for (const [name, { type, value }] of Object.entries<TypedValue>(equation.vars ?? {})) {
      if (type === 'field' && form.getField(String(value))?.isWaiting) values[name] ||= 0
    }
    const result = resultOf(String(equation.formula), values)
    if (!field.control) field.write(result)
    else field.setValue(field.control instanceof TextField ? withDecimals(result, dp) : result)
  },
}

export function equationOf(form: FormWidget, field: FormField): Reaction | undefined {
  const { equation } = field.option
  if (!equation?.formula) return undefined
  return {
    reads: typedValues.fieldsIn(equation.vars),
    react: () => equations.calculate(form, field),
    calculates: true,
  }
}

/** Empty while a variable of the formula is, and when it makes no sense. */
function resultOf(formula: string, values: FormValues): unknown {
  const variables = Object.fromEntries(
    Object.entries(values).map(([name, value]) => [name, toVariable(value)]),
  )
  const used: string[] = formula.match(/[A-Za-z_]\w*/g) ?? []
  if (used.some((name) => variables[name] === '')) return ''
  const result = ExpressionEvaluator.evaluate(formula, variables) ?? ''
  if (result instanceof Amount) return calculates(formula) ? Number(result) : String(result)
  return typeof result === 'number' && !Number.isFinite(result) ? '' : result
}

/** Other formulas choose a value or hand it on: it stays as it was written. */
function calculates(formula: string): boolean {
  return /[-+*/%<>]/.test(formula.replace(/"[^"]*"|'[^']*'/g, ''))
}

function toVariable(value: unknown): unknown {
  if (value == null || value === false) return ''
  if (typeof value !== 'string') return value
  // The 0 of a postcode or a phone number has to stay.
  if (isNumeric(value) && !/^(\+|0\d\d)/.test(value)) return Number(value)
  const number = readNumber(value)
  return number === undefined ? value : new Amount(value, number)
}

function withDecimals(result: unknown, dp: unknown): unknown {
  if (typeof result !== 'number' || dp == null || !isNumeric(dp)) return result
  // The nearest number to 1.005 lies below it, and would be rounded down.
  return (result * (1 + Number.EPSILON)).toFixed(Number(dp))
}
