import { ExpressionEvaluator } from '../evaluator.ts'
import { isRecord } from '../isRecord.ts'
import { own } from '../own.ts'
import { readNumber } from '../prices.ts'
import { objectTools } from './object.ts'
import { openTag } from './openTag.ts'
import { stringTools } from './string.ts'

/**
 * Templates: texts of the app's configuration with marks in braces, filled from a record. They draw the rows of record
 * lists, write messages and show results.
 *
 *     {name} {address.city} {items[0].name}    the value; nothing when there is none
 *     {name:htmlEncode}                         the value as plain text inside HTML
 *     {each items} {name} {/each}               once for each element of a list, with the element's names; {.} is the
 *                                               element itself
 *     {if price > 10} … {else} … {/if}          an expression over the record's names, or a path that has a value
 *     {format_text(basis)}                      one of `listFunctions`; an argument is `row` (the whole record), a path, a
 *                                               number, a text in quotes, or a list of these in square brackets
 *
 * Everything else stays as it is, a block that is never closed, too. No code in a template is ever run.
 */
export const templates = {
  /**
   * Fills a template. `write` may change each value on its way, for instance to keep markup out; it is told in
   * which tag the value stands, up to there; outside of tags that text is empty.
   *
   *     templates.fill('{name}: {price}', { name: 'Scone', price: 2 })   // "Scone: 2"
   */
  fill(template: string, record: unknown, write: Writer = (text) => text): string {
    return parse(template)({ row: record, at: record, write, html: { tag: '' } })
  },
}

export type Writer = (text: string, tag: string) => string

/** What the rows of a select-item list can show of the values chosen for them. */
export const listFunctions = {
  /** The total of a formula like "base_cost * Nights" over the chosen values; a name without one counts 1. */
  listItemGetTotalCost(row: unknown, baseCost: unknown, formula: unknown): unknown {
    const base = baseCost || 0
    const values = selectedValues(row)
    if (!values) return textOf(base)
    const pieces = textOf(formula)
      .split(' ')
      .map((token) => {
        if (Object.hasOwn(values, token)) return textOf(values[token])
        const isKnown = /^(base_cost|[-+*/()])$/.test(token) || (token && Number.isFinite(Number(token)))
        return isKnown ? token : '1'
      })
    // A blank is no number to read, but counts as 0.
    const base_cost = readNumber(base) ?? Number(base)
    const total = ExpressionEvaluator.evaluate(pieces.join(''), { base_cost })
    if (total === undefined) return base
    return Number.isFinite(total) ? total : textOf(base)
  },

  /** The named values, those that there are. */
  listItemSelectedValues(row: unknown, names: unknown): string {
    const values = selectedValues(row) ?? {}
    return (Array.isArray(names) ? names.map(textOf) : [])
      .filter((name) => Object.hasOwn(values, name))
      .map((name) => `${name}: ${textOf(values[name])}    `)
      .join('')
  },

  fetchSelectedValues(row: unknown): string {
    return Object.entries(selectedValues(row) ?? {})
      .map(([name, value]) => `${name}: ${textOf(value)} `)
      .join('')
  },

  /** "PER_NIGHT" as "per night". */
  format_text(value: unknown): string {
    return textOf(value).replace('_', ' ').toLowerCase()
  },

  /** The address of a picture in its full size. */
  clearImageSizeGenares(address: unknown): string {
    return textOf(address).split('/max')[0] ?? ''
  },
}

function selectedValues(row: unknown): Record<string, unknown> | undefined {
  const values = isRecord(row) ? row.selectedValues : undefined
  return isRecord(values) ? values : undefined
}

/** Where a template is being filled: the whole record, and the element of the innermost `each`. */
interface Place {
  row: unknown
  at: unknown
  write: Writer
  /** The tag that stands open, as it has been filled so far: several values may make one address. */
  html: { tag: string }
}

type Part = (place: Place) => string

interface Block {
  opening: string
  /** Makes the part of a block that has been closed. */
  close: (parts: Part[], otherwise: Part[]) => Part
  end: string
  parts: Part[]
  otherwise: Part[] | undefined
}

/** A name may hold blanks and hyphens: forms name their fields as people do. */
const name = String.raw`[\p{L}\p{N}_$][\p{L}\p{N}_$-]*(?: [\p{L}\p{N}_$][\p{L}\p{N}_$-]*)*`
const path = new RegExp(String.raw`^(?:\.|${name}(?:\.${name}|\[\d+\])*)$`, 'u')

/** Parsed templates by their text: a list fills the same one for every row. */
const parsed = new Map<string, Part>()

function parse(template: string): Part {
  let result = parsed.get(template)
  if (!result) parsed.set(template, (result = join(partsOf(template))))
  return result
}

function partsOf(template: string): Part[] {
  const whole: Part[] = []
  const open: Block[] = []
  const add = (...parts: Part[]) => {
    const block = open.at(-1)
    ;(block ? (block.otherwise ?? block.parts) : whole).push(...parts)
  }
  let end = 0
  for (const found of template.matchAll(/\{([^{}]+)\}/g)) {
    const [mark, inner = ''] = found
    add(literal(template.slice(end, found.index)))
    end = found.index + mark.length
    const block = open.at(-1)
    const opened = openingOf(mark, inner)
    if (opened) open.push(opened)
    else if (block && inner === block.end) {
      open.pop()
      add(block.close(block.parts, block.otherwise ?? []))
    } else if (inner === 'else' && block?.end === '/if' && !block.otherwise) block.otherwise = []
    else add(valueOf(inner) ?? literal(mark))
  }
  add(literal(template.slice(end)))
  // What was never closed is no block: its mark is text.
  for (let block = open.pop(); block; block = open.pop()) {
    add(literal(block.opening), ...block.parts)
    if (block.otherwise) add(literal('{else}'), ...block.otherwise)
  }
  return whole
}

function openingOf(opening: string, inner: string): Block | undefined {
  const [, word, subject = ''] = /^(each|if)\s+(.+)$/s.exec(inner) ?? []
  if (word === 'if') {
    const close: Block['close'] = (parts, otherwise) => (place) =>
      join(isMet(subject.trim(), place.at) ? parts : otherwise)(place)
    return { opening, end: '/if', parts: [], otherwise: undefined, close }
  }
  if (word !== 'each' || !path.test(subject.trim())) return undefined
  const close: Block['close'] = (parts) => (place) => {
    const list = lookUp(place.at, subject.trim())
    return Array.isArray(list) ? list.map((at) => join(parts)({ ...place, at })).join('') : ''
  }
  return { opening, end: '/each', parts: [], otherwise: undefined, close }
}

/** A value or a call; undefined when the mark is neither. */
function valueOf(inner: string): Part | undefined {
  const [, subject = '', encode] = /^(.*?)(:htmlEncode)?$/s.exec(inner) ?? []
  const read = path.test(subject) ? ({ at }: Place) => lookUp(at, subject) : callOf(subject)
  if (!read) return undefined
  return (place) => {
    const { html, write } = place
    const text = textOf(read(place))
    if (encode && !html.tag) return stringTools.escapeHtml(text)
    // Browsers decode an attribute before they run a script in it: encoding alone would protect nothing there.
    const written = write(text, html.tag)
    const result = encode && written === text ? stringTools.escapeHtml(text) : written
    html.tag &&= html.tag + result
    return result
  }
}

function callOf(subject: string): ((place: Place) => unknown) | undefined {
  const [, name = '', list = ''] = /^(\w+)\((.*)\)$/s.exec(subject) ?? []
  if (!Object.hasOwn(listFunctions, name)) return undefined
  const given = argumentsOf(list)
  return (
    given &&
    ((place) => {
      const call = own<(...values: unknown[]) => unknown>(listFunctions, name)
      return call?.(...given.map((argument) => argument(place)))
    })
  )
}

type Argument = (place: Place) => unknown

const argument =
  /\s*(?:"(?<double>[^"]*)"|'(?<single>[^']*)'|\[(?<list>[^\]]*)\]|(?<number>-?\d+(?:\.\d+)?)|(?<path>[\w$.[\]-]+))\s*(?:,|$)/y

function argumentsOf(text: string): Argument[] | undefined {
  const found: Argument[] = []
  argument.lastIndex = 0
  while (argument.lastIndex < text.length) {
    const groups = argument.exec(text)?.groups
    if (!groups) return undefined
    const at = argument.lastIndex
    const value = argumentOf(groups)
    argument.lastIndex = at
    if (!value) return undefined
    found.push(value)
  }
  return found
}

function argumentOf(groups: Partial<Record<string, string>>): Argument | undefined {
  const { double, single = double, list, number, path: name = '' } = groups
  if (single !== undefined) return () => single
  if (number !== undefined) return () => Number(number)
  if (list !== undefined) {
    const elements = argumentsOf(list)
    return elements && ((place) => elements.map((element) => element(place)))
  }
  if (name === 'row') return ({ row }) => row
  return path.test(name) ? ({ at }) => lookUp(at, name) : undefined
}

function lookUp(record: unknown, name: string): unknown {
  return name === '.' ? record : objectTools.getProperty(record, name.replace(/\[(\d+)\]/g, '.$1'))
}

/** A path is met by a value that is there and not empty, an expression by its truth. */
function isMet(condition: string, record: unknown): boolean {
  if (path.test(condition) && !/^\d/.test(condition)) {
    const value = lookUp(record, condition)
    return Array.isArray(value) ? value.some((one) => one != null) : Boolean(value)
  }
  return Boolean(ExpressionEvaluator.evaluate(condition, isRecord(record) ? record : {}))
}

function literal(text: string): Part {
  return ({ html }) => {
    html.tag = openTag(html.tag + text).tag
    return text
  }
}

function join(parts: readonly Part[]): Part {
  return (place) => parts.map((part) => part(place)).join('')
}

/** A value as a reader sees it: lists and records by what they hold. Boxes that share a name leave null for each unticked one. */
function textOf(value: unknown): string {
  if (value == null) return ''
  if (Array.isArray(value)) {
    return value
      .filter((one) => one != null)
      .map(textOf)
      .join(',')
  }
  if (isRecord(value)) return Object.values(value).map(textOf).filter(Boolean).join(', ')
  return String(value)
}
