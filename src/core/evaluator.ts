import { own } from './own.ts'

/** A number as people write it, such as "£12,50": what calculates takes the number, all else the text. */
export class Amount {
  private readonly text: string
  private readonly number: number

  constructor(text: string, number: number) {
    this.text = text
    this.number = number
  }

  toString(): string {
    return this.text
  }

  valueOf(): number {
    return this.number
  }
}

type Value = string | number | boolean | null
type Operand = Value | Amount
/** A read part of an expression. It runs only when its value is asked for, so an unused branch can't fail. */
type Node = () => Operand

const token =
  /\s*(?:(?<number>\d+(?:\.\d*)?)|(?<text>"(?:[^"\\]|\\[^])*"|'(?:[^'\\]|\\[^])*')|(?<name>[A-Za-z_]\w*)|(?<mark>[!=]==?|[<>]=?|&&|\|\||[-+*/%!?:()]))/y

const words = new Map<string, Value>([
  ['true', true],
  ['false', false],
  ['null', null],
])

type Operator = (a: Operand, b: Node) => Operand

/** The operators, from the loosest binding to the tightest. */
const levels: Record<string, Operator>[] = [
  { '||': (a, b) => a || b() },
  { '&&': (a, b) => a && b() },
  {
    '==': (a, b) => isEqual(a, b()),
    '!=': (a, b) => !isEqual(a, b()),
    '===': (a, b) => isSame(a, b()),
    '!==': (a, b) => !isSame(a, b()),
  },
  {
    '<': (a, b) => compare(a, b()) < 0,
    '<=': (a, b) => compare(a, b()) <= 0,
    '>': (a, b) => compare(a, b()) > 0,
    '>=': (a, b) => compare(a, b()) >= 0,
  },
  { '+': (a, b) => add(a, b()), '-': (a, b) => Number(a) - Number(b()) },
  {
    '*': (a, b) => Number(a) * Number(b()),
    '/': (a, b) => Number(a) / Number(b()),
    '%': (a, b) => Number(a) % Number(b()),
  },
]

/** Conditions and formulas from the app's configuration: arithmetic and comparisons, no calls and no member access. */
export const ExpressionEvaluator = {
  /** The value of an expression over named values, or undefined when it can't be read or evaluated. */
  evaluate(expression: string, names: Record<string, unknown> = {}): Operand | undefined {
    try {
      const result = read(expression, names)()
      return typeof result === 'number' ? withoutDust(result) : result
    } catch {
      return undefined
    }
  },
}

/** A result without the dust of binary fractions: 3.3 for 1.1 + 2.2, and 0.2 for 100.1 - 99.9. A third stays as it is. */
export function withoutDust(result: number): number {
  // Millions have more of it, and billions no room for six decimals.
  const dust = Math.max(1e-9, Math.abs(result) * 1e-15)
  const clean = [2, 6].map((places) => Number(result.toFixed(places)))
  // Never -0.
  return (clean.find((one) => Math.abs(one - result) < dust) ?? result) + 0
}

function read(expression: string, names: Record<string, unknown>): Node {
  const tokens = tokensOf(expression)
  let at = 0

  /** Takes the next token if it is this mark. */
  const take = (mark: string): boolean => {
    const found = tokens[at]?.mark === mark
    if (found) at++
    return found
  }
  const expect = (mark: string): void => {
    if (!take(mark)) throw new SyntaxError(`"${mark}" expected`)
  }

  const conditional = (): Node => {
    const test = binary(0)
    if (!take('?')) return test
    const yes = conditional()
    expect(':')
    const no = conditional()
    return () => (test() ? yes() : no())
  }

  const binary = (level: number): Node => {
    const operators = levels[level]
    if (!operators) return prefixed()
    let left = binary(level + 1)
    for (;;) {
      const operator = operators[tokens[at]?.mark ?? '']
      if (!operator) return left
      at++
      const [a, b] = [left, binary(level + 1)]
      left = () => operator(a(), b)
    }
  }

  const prefixed = (): Node => {
    for (const [mark, apply] of prefixes) {
      if (!take(mark)) continue
      const operand = prefixed()
      return () => apply(operand())
    }
    return single()
  }

  const single = (): Node => {
    if (take('(')) {
      const inner = conditional()
      expect(')')
      return inner
    }
    const { number, text, name } = tokens[at++] ?? {}
    if (number !== undefined) return () => Number(number)
    if (text !== undefined) return () => text.slice(1, -1).replace(/\\([^])/g, '$1')
    if (name === undefined) throw new SyntaxError('Value expected')
    const word = words.get(name)
    return word === undefined ? () => bound(names, name) : () => word
  }

  const whole = conditional()
  if (at < tokens.length) throw new SyntaxError('End expected')
  return whole
}

const prefixes: [mark: string, apply: (value: Operand) => Operand][] = [
  ['!', (value) => !value],
  ['-', (value) => -Number(value)],
  ['+', (value) => Number(value)],
]

function tokensOf(expression: string): Partial<Record<string, string>>[] {
  const text = expression.trimEnd()
  const tokens = []
  token.lastIndex = 0
  while (token.lastIndex < text.length) {
    const found = token.exec(text)
    if (!found) throw new SyntaxError('Unknown character')
    tokens.push(found.groups ?? {})
  }
  return tokens
}

/** Lists and records count as their JSON text. */
function bound(names: Record<string, unknown>, name: string): Operand {
  const value = own(names, name)
  if (value instanceof Amount) return value
  if (value === null || ['string', 'number', 'boolean'].includes(typeof value)) return value as Value
  const text = JSON.stringify(value) as string | undefined
  if (text === undefined) throw new ReferenceError(name)
  return text
}

function add(a: Operand, b: Operand): Value {
  return typeof a === 'string' || typeof b === 'string' ? `${a}${b}` : Number(a) + Number(b)
}

function isSame(a: Operand, b: Operand): boolean {
  return plain(a, b) === plain(b, a)
}

function isEqual(a: Operand, b: Operand): boolean {
  const [x, y] = [plain(a, b), plain(b, a)]
  if (x === null || y === null || typeof x === typeof y) return x === y
  return Number(x) === Number(y)
}

/** An amount as it is compared with another value. */
function plain(value: Operand, other: Operand): Value {
  if (!(value instanceof Amount)) return value
  return typeof other === 'string' ? String(value) : Number(value)
}

/** Compares two values as in sorting: below, at or above 0; not a number when they have no order. */
function compare(a: Operand, b: Operand): number {
  const [x, y] = typeof a === 'string' && typeof b === 'string' ? [a, b] : [Number(a), Number(b)]
  if (x === y) return 0
  return x < y ? -1 : x > y ? 1 : NaN
}
