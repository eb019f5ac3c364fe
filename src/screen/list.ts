import { html, nothing, render, type TemplateResult } from 'lit-html'
import { classes } from './classes.ts'
import { Component, type ComponentConfig } from './component.ts'
import { addPullToRefresh } from './pullToRefresh.ts'
import { Store } from './store.ts'

export interface ListConfig<T extends object> extends ComponentConfig {
  store?: Store<T> | undefined
  /** What one row shows. */
  row: (record: T, position: number) => TemplateResult | string
  /** Classes of a row, besides its own. */
  rowCls?: ((record: T, position: number) => string) | undefined
  /** Groups neighbouring records under a header with this text. */
  groupBy?: ((record: T) => string) | undefined
  /** Shown when there is no record. */
  emptyText?: TemplateResult | string | undefined
  /** Scrolls by itself; otherwise the panel around it does. */
  scroll?: boolean | undefined
  /** A pull at the top calls this, with what to call when it is done. */
  onPull?: ((done: () => void) => void) | undefined
}

/** Rows drawn before the first frame: more than any phone shows at once. */
const firstRows = 30
const rowsPerFrame = 250

/**
 * Rows of a store's records. The rows are the only element children of their parent, which carries the list's own
 * classes: style rules count them.
 *
 * Events: *itemtap* (list, position, row element, event), *itemswipe* (the same), *refresh* after each drawing.
 */
export class List<T extends object = Record<string, unknown>> extends Component {
  declare readonly config: ListConfig<T>
  store: Store<T>
  private rowsEl = document.createElement('div')
  private readonly emptyEl = document.createElement('div')
  private rows: HTMLElement[] = []
  private unfollow: () => void = () => {}
  /** Counts drawings, so that the late rows of an old one are not added to a new one. */
  private drawing = 0

  constructor(config: ListConfig<T>) {
    super(config)
    if (config.cls) this.removeCls(config.cls)
    this.addCls(`x-list-frame ${config.scroll ? classes.scroller : ''}`)
    this.emptyEl.className = classes.emptyText
    this.emptyEl.hidden = true
    this.el.append(this.rowsEl, this.emptyEl)
    this.rowsEl.className = this.rowsClass()
    this.store = config.store ?? new Store<T>()
    this.setStore(this.store)
    this.el.addEventListener('click', (event) => this.tapped(event))
    this.el.addEventListener('keydown', (event) => {
      if ((event.key === 'Enter' || event.key === ' ') && event.target === this.rowAt(event.target)) {
        event.preventDefault()
        this.tapped(event)
      }
    })
    this.watchSwipes()
    if (config.onPull) addPullToRefresh(this.el, config.onPull)
  }

  setStore(store: Store<T>): void {
    this.unfollow()
    this.store = store
    this.unfollow = store.follow(() => this.refresh())
    this.refresh()
  }

  /** Draws the rows anew, once the list is on the page. */
  refresh(): void {
    if (!this.rendered) return
    const drawing = ++this.drawing
    const records = this.store.all()
    this.rows = []
    this.rowsEl.remove()
    this.el.querySelectorAll('.x-list-group').forEach((group) => group.remove())
    this.rowsEl = document.createElement('div')
    this.rowsEl.className = this.rowsClass()
    this.el.prepend(this.rowsEl)
    this.emptyEl.hidden = records.length > 0
    render(records.length > 0 ? nothing : (this.config.emptyText ?? nothing), this.emptyEl)

    const drawFrom = (start: number, count: number) => {
      if (drawing !== this.drawing || this.destroyed) return
      const end = Math.min(start + count, records.length)
      this.drawRows(records, start, end)
      if (end < records.length) requestAnimationFrame(() => setTimeout(() => drawFrom(end, rowsPerFrame)))
      else this.fire('refresh', this)
    }
    drawFrom(0, firstRows)
  }

  /** The row element of a position, when it has been drawn. */
  getRow(position: number): HTMLElement | undefined {
    return this.rows[position]
  }

  select(position: number): void {
    this.rows[position]?.classList.add(classes.rowSelected)
  }

  /** Takes the mark off a row, or off all of them. */
  deselect(position?: number): void {
    const rows = position === undefined ? this.rows : [this.rows[position]]
    for (const row of rows) row?.classList.remove(classes.rowSelected)
  }

  /** Free room after the last row. */
  setEndSpace(height: number): void {
    this.el.style.paddingBottom = `${height}px`
  }

  override markRendered(): void {
    if (this.rendered) return
    super.markRendered()
    this.refresh()
  }

  override destroy(): void {
    this.unfollow()
    super.destroy()
  }

  private rowsClass(): string {
    return `${classes.list} ${this.config.cls ?? ''}`.trim()
  }

  private drawRows(records: readonly T[], start: number, end: number): void {
    const { groupBy } = this.config
    const parent = document.createDocumentFragment()
    for (let position = start; position < end; position++) {
      const record = records[position] as T
      const row = this.drawRow(record, position)
      if (groupBy) {
        const group = groupBy(record)
        const before = records[position - 1]
        if (!before || groupBy(before) !== group) this.addGroup(group)
        this.rowsEl.append(row)
      } else parent.append(row)
    }
    if (!groupBy) this.rowsEl.append(parent)
  }

  private drawRow(record: T, position: number): HTMLElement {
    const row = document.createElement('div')
    row.className = `${classes.row} ${this.config.rowCls?.(record, position) ?? ''}`.trim()
    row.tabIndex = 0
    row.setAttribute('role', 'button')
    row.dataset.position = String(position)
    render(html`${this.config.row(record, position)}<span class=${classes.rowMarker}></span>`, row)
    this.rows[position] = row
    return row
  }

  /** A header, and a new parent for the rows below it. */
  private addGroup(title: string): void {
    const rows = document.createElement('div')
    rows.className = this.rowsClass()
    const header = document.createElement('div')
    header.className = classes.groupHeader
    header.textContent = title
    const group = document.createElement('section')
    group.className = 'x-list-group'
    group.append(header, rows)
    this.el.insertBefore(group, this.emptyEl)
    this.rowsEl = rows
  }

  private rowAt(target: EventTarget | null): HTMLElement | null {
    return target instanceof Element ? target.closest<HTMLElement>(`.${classes.row}`) : null
  }

  private tapped(event: Event): void {
    const row = this.rowAt(event.target)
    if (!row || this.rows[Number(row.dataset.position)] !== row) return
    row.classList.add(classes.rowSelected)
    this.fire('itemtap', this, Number(row.dataset.position), row, event)
  }

  private watchSwipes(): void {
    let start: PointerEvent | undefined
    this.el.addEventListener('pointerdown', (event) => {
      start = event
    })
    this.el.addEventListener('pointermove', (event) => {
      if (!start || Math.abs(event.clientX - start.clientX) < 40) return
      if (Math.abs(event.clientY - start.clientY) > 20) return
      const row = this.rowAt(start.target)
      start = undefined
      if (row) this.fire('itemswipe', this, Number(row.dataset.position), row, event)
    })
    for (const end of ['pointerup', 'pointercancel']) this.el.addEventListener(end, () => (start = undefined))
  }
}
