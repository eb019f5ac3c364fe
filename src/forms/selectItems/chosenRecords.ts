import { html, render, type TemplateResult } from 'lit-html'
import { recordsIn } from '../../core/isRecord.ts'
import { readNumber } from '../../core/prices.ts'
import { rowFrom } from '../records/rowTemplate.ts'
import type { ListSelectionEntry, Row } from '../records/types.ts'
import type { FieldConfig } from '../../screen/fields.ts'
import { List } from '../../screen/index.ts'
import { Store } from '../../screen/store.ts'
import { readOptions } from '../fieldMap.ts'
import { HiddenField } from '../hiddenField.ts'
import type { FieldDefinition } from '../types.ts'
import type { RecordsApi } from './chooseRecords.ts'

/** What is copied of a row into the form; a row without such an element is copied whole. */
const copied = '.selectlist-list-item'

/** Holds the records that have been picked, and lists them below the button that picks them. */
export class ChosenRecords extends HiddenField {
  /** The picked rows of the service's list. Those that a stored record brings have none. */
  entries: readonly ListSelectionEntry[] = []
  /** All rows of the list that they were picked from. Of a stored record's list only the picked ones are known. */
  private known: readonly Row[] = this.rows
  readonly list: List<Row>

  /** `open` lets the user choose again: a stored record that was picked earlier can't be opened by itself. */
  constructor(config: FieldConfig<unknown>, template: string, open: () => void) {
    super(config)
    this.list = new List<Row>({
      cls: 'selectItemListPanel',
      row: (row) => html`${partOf(rowFrom(template, row))}`,
      rowCls: () => 'selectItemListPanel_item',
      onTap: (_, position) => (this.entries[position]?.fn ?? open)(),
      store: new Store(this.rows),
      hidden: this.rows.length === 0,
    })
  }

  /** `known` are all rows that they were picked from. */
  choose(entries: readonly ListSelectionEntry[], known: readonly Row[]): void {
    this.setValue(entries.map(({ data }) => data))
    this.entries = entries
    this.known = known
  }

  /**
   * The picked rows among those that the service has now. They are known by their places as long as it has the same ones, and
   * else by what they say: it may have others once the form has other values.
   */
  entriesAmong(data: readonly Row[]): readonly ListSelectionEntry[] {
    const texts = data.map(textOf)
    // Lists may be long, and most have another length when they have changed.
    const isSame =
      this.known.length === data.length && inAnyOrder(this.known.map(textOf)) === inAnyOrder(texts)
    return this.rows.flatMap((row, at) => {
      const last = this.entries[at]?.index ?? -1
      const isInPlace = last >= 0 && (isSame || texts[last] === textOf(row))
      const same = isInPlace ? last : texts.indexOf(textOf(row))
      const index = same < 0 ? this.placeOfChanged(row, data, last) : same
      return index < 0 ? [] : { index, data: row }
    })
  }

  /**
   * Where a picked row is now that has changed since; `last` is its place when it was picked. Where that can't be told, it is
   * nowhere: nobody may get another one in its place.
   */
  private placeOfChanged(row: Row, data: readonly Row[], last: number): number {
    // Nobody knows the others of a stored record's list: what looks like a price may be the number of a room.
    if (last < 0 && nameOf(row) == null) return -1
    const alike = (rows: readonly Row[], keyOf: (row: Row) => unknown) => {
      const key = keyOf(row)
      return rows.filter((one) => keyOf(one) === key)
    }
    const [only, ...others] = alike(data, identityOf)
    const isOnlyOne = others.length === 0 && alike(this.known, identityOf).length === 1
    if (only && isOnlyOne) return data.indexOf(only)
    // It still stands in its place if none of its name has come or gone.
    const namesakes = alike(data, nameOf)
    const areAllThere = nameOf(row) != null && namesakes.length === alike(this.known, nameOf).length
    return areAllThere && namesakes.some((one) => one === data[last]) ? last : -1
  }

  override setValue(value: unknown): void {
    super.setValue(value)
    this.entries = []
    this.known = this.rows
    this.list.store.load(this.rows)
    this.list.setHidden(this.rows.length === 0)
  }

  get rows(): Row[] {
    const value = this.getValue()
    return Array.isArray(value) ? (value as Row[]) : []
  }
}

/** What the form shows of picked records, in words: they hold much that nobody should read. */
export function pickedTexts(field: FieldDefinition, value: unknown): string[] {
  const { listView = '' } = (readOptions(field).api ?? {}) as Partial<RecordsApi>
  return recordsIn<Row>(value).map((row) => {
    const part = partOf(rowFrom(listView, row))
    for (const line of part.querySelectorAll('br, div, h1, h2, h3, h4, li, p, td')) line.before(' ')
    return (part.textContent ?? '').replace(/\s+/g, ' ').trim()
  })
}

function partOf(row: TemplateResult): Element {
  const holder = document.createElement('div')
  render(row, holder)
  return holder.querySelector(copied) ?? holder
}

/**
 * What stays when the price or the stock of a record changes. Many services give no id: then it is its name, which may be a
 * number, and all that is none.
 */
function identityOf({ id, selectedValues, ...row }: Row): string {
  const texts = Object.entries(row).filter(([, value]) => readNumber(value) === undefined)
  return String(id ?? JSON.stringify([nameOf(row), texts]))
}

function nameOf({ id, name, title }: Row): unknown {
  return id ?? name ?? title
}

function textOf({ selectedValues, ...row }: Row): string {
  return JSON.stringify(row)
}

function inAnyOrder(texts: readonly string[]): string {
  return JSON.stringify([...texts].sort())
}
