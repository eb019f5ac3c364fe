import type { List, Panel } from '../../screen/index.ts'
import { maskElement } from '../../ui/mask.ts'
import type { Row } from './types.ts'

/** How many rows come at first and then at a time, and how near to the last one, in CSS pixels, the next ones come. */
const pages = { first: 20, next: 30, nearEnd: 200 }
/** The same for lists that seem to show all rows at once. Most have no more than the first ones. */
const slices = { first: 100, next: 200, nearEnd: 3000 }

/** A list that has not moved for so long, in ms, is at rest. */
const restTime = 150

/** Gives a list its rows as the user scrolls down: page by page, or so early that nobody notices. */
export class Pager {
  /** How many rows the user has come to; a search does not count. */
  reached = pages.first
  private readonly list: List<Row>
  private readonly panel: Panel
  private readonly isPaged: boolean
  private readonly sizes: typeof pages
  private rows: readonly Row[] = []
  private uncover: (() => void) | undefined
  private rest: ReturnType<typeof setTimeout> | undefined

  constructor(list: List<Row>, panel: Panel, isPaged = false) {
    this.list = list
    this.panel = panel
    this.isPaged = isPaged
    this.sizes = isPaged ? pages : slices
    panel.on('scroll', () => this.scrolled())
    list.on('refresh', () => this.fillScreen())
    panel.on('show', () => this.fillScreen())
  }

  /** Shows other rows from the first on; a paged list may show fewer or more of them than usual. */
  show(rows: readonly Row[], count = this.sizes.first): void {
    this.rows = rows
    this.list.store.load(rows.slice(0, this.isPaged ? count : this.sizes.first))
  }

  /** Shows the rows as they are now. Who has scrolled down stays there, unless the list is paged. */
  refresh(rows: readonly Row[]): void {
    const count = this.isPaged ? 0 : this.count
    this.rows = rows
    this.list.store.load(rows.slice(0, Math.max(count, this.sizes.first)))
  }

  /** The position of a row in the list, which shows it from now on; -1 when a search leaves it out. */
  reach(row: Row): number {
    const { store } = this.list
    const missing = this.rows.indexOf(row) + 1 - this.count
    if (missing > 0) this.addRows(missing)
    return store.indexOf(row)
  }

  private get count(): number {
    return this.list.store.getCount()
  }

  private scrolled(): void {
    if (!this.isPaged) {
      if (this.isNearEnd()) this.addRows()
      return
    }
    if (this.isNearEnd()) {
      this.uncover ??= maskElement(this.panel, { msg: 'Loading more', cls: 'paging_mask' })
    }
    clearTimeout(this.rest)
    this.rest = setTimeout(() => this.atRest(), restTime)
  }

  private atRest(): void {
    if (this.isNearEnd()) this.addRows()
    this.uncover?.()
    this.uncover = undefined
  }

  /** Rows that leave room below them can't be scrolled: nobody would ever come to the others. */
  private fillScreen(): void {
    const { scrollHeight, clientHeight } = this.panel.body
    if (clientHeight > 0 && scrollHeight <= clientHeight && this.count < this.rows.length) this.addRows()
  }

  private addRows(count = this.sizes.next): void {
    this.list.store.add(...this.rows.slice(this.count, this.count + count))
    this.reached = this.count
  }

  private isNearEnd(): boolean {
    const { scrollHeight, clientHeight } = this.panel.body
    const left = scrollHeight - clientHeight - this.panel.scrollPosition
    return this.count < this.rows.length && left <= this.sizes.nearEnd
  }
}
