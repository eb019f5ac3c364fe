import type { List, Panel } from '../screen/index.ts'
import { maskElement } from '../ui/mask.ts'
import type { Row } from './types.ts'

const firstPage = 20
const nextPage = 30
/** How near to the last row, in CSS pixels, the next page is added. */
const nearEnd = 200
/** A list that has not moved for so long, in ms, is at rest. */
const restTime = 150

/** Shows the rows of a list: all at once, or page by page as the user scrolls down. */
export class Pager {
  /** How many rows the user has come to; a search does not count. */
  reached = firstPage
  private readonly list: List<Row>
  private readonly panel: Panel
  private readonly isPaged: boolean
  private rows: readonly Row[] = []
  private uncover: (() => void) | undefined
  private rest: ReturnType<typeof setTimeout> | undefined

  constructor(list: List<Row>, panel: Panel, isPaged = false) {
    this.list = list
    this.panel = panel
    this.isPaged = isPaged
    if (!isPaged) return
    panel.on('scroll', () => this.scrolled())
    list.on('refresh', () => this.fillScreen())
  }

  /** Shows other rows, and of a paged list only the first ones. */
  show(rows: readonly Row[], count = firstPage): void {
    this.rows = rows
    this.list.store.load(this.isPaged ? rows.slice(0, count) : rows)
  }

  private get count(): number {
    return this.list.store.getCount()
  }

  private scrolled(): void {
    if (this.isNearEnd()) {
      this.uncover ??= maskElement(this.panel, { msg: 'Loading more', cls: 'paging_mask' })
    }
    clearTimeout(this.rest)
    this.rest = setTimeout(() => this.atRest(), restTime)
  }

  private atRest(): void {
    if (this.isNearEnd()) this.addPage()
    this.uncover?.()
    this.uncover = undefined
  }

  /** Rows that leave room below them can't be scrolled: nobody would ever come to the others. */
  private fillScreen(): void {
    const { scrollHeight, clientHeight } = this.panel.body
    if (clientHeight > 0 && scrollHeight <= clientHeight && this.count < this.rows.length) this.addPage()
  }

  private addPage(): void {
    this.list.store.add(...this.rows.slice(this.count, this.count + nextPage))
    this.reached = this.count
  }

  private isNearEnd(): boolean {
    const { scrollHeight, clientHeight } = this.panel.body
    const left = scrollHeight - clientHeight - this.panel.scrollPosition
    return this.count < this.rows.length && left <= nearEnd
  }
}
