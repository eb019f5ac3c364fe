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

  choose(entries: readonly ListSelectionEntry[]): void {
    this.setValue(entries.map(({ data }) => data))
    this.entries = entries
  }

  /**
   * The picked rows among those that the service has now. They are known by what they say: it may have others, or in another
   * order, once the form has other values.
   */
  entriesAmong(data: readonly Row[]): readonly ListSelectionEntry[] {
    const texts = data.map(textOf)
    return this.rows.flatMap((row, at) => {
      const last = this.entries[at]?.index ?? -1
      const same = texts[last] === textOf(row) ? last : texts.indexOf(textOf(row))
      const index = same < 0 ? this.placeOfChanged(row, data, last) : same
      return index < 0 ? [] : { index, data: row }
    })
  }

  /** Where a picked row is now whose price or stock has changed since; `last` is its place when it was picked. */
  private placeOfChanged(row: Row, data: readonly Row[], last: number): number {
    const identity = identityOf(row)
    const isIt = (one: Row) => identityOf(one) === identity
    const isOnlyOne = [data, this.rows].every((rows) => rows.filter(isIt).length === 1)
    if (isOnlyOne) return data.findIndex(isIt)
    return row.id == null && data[last]?.name === row.name ? last : -1
  }

  override setValue(value: unknown): void {
    super.setValue(value)
    this.entries = []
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

/** What stays when the price or the stock of a record changes. Many services give no id: then it is all but the numbers. */
function identityOf({ id, selectedValues, ...row }: Row): string {
  return String(
    id ?? JSON.stringify(Object.entries(row).filter(([, value]) => readNumber(value) === undefined)),
  )
}

function textOf({ selectedValues, ...row }: Row): string {
  return JSON.stringify(row)
}
