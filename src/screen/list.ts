import { html, nothing, render, type TemplateResult } from 'lit-html'
import { classes } from './classes.ts'
import { Component, type ComponentConfig } from './component.ts'
import type { Handler } from './events.ts'
import { addPullToRefresh } from './pullToRefresh.ts'
import { noteChange } from './secondTaps.ts'
import { Store, type StoreChange } from './store.ts'

export interface ListConfig<T extends object> extends ComponentConfig {
  store?: Store<T> | undefined
  /** What one row shows. */
  row: (record: T, position: number) => TemplateResult | string
  /** Classes of a row, besides its own. */
  rowCls?: ((record: T, position: number) => string) | undefined
  /** Groups neighbouring records under a header with this text. */
  groupBy?: ((record: T) => string) | undefined
  /** A tap on a row, or Enter. The row stays marked for a moment. Taps on controls in the row are their own affair. */
  onTap?: ((record: T, position: number, row: HTMLElement) => void) | undefined
  /** Rows to read: they are no buttons, whatever stands in them. */
  isReadOnly?: boolean | undefined
  /** Shown when there is no record. */
  emptyText?: TemplateResult | string | undefined
  /** Scrolls by itself; otherwise the panel around it does. */
  scroll?: boolean | undefined
  /** A pull at the top calls this, with what to call when it is done. */
  onPull?: ((done: () => void) => void) | undefined
}

/** Rows drawn before the first frame: more than any phone shows at once. */
const firstRows = 30
const rowsPerFrame = 100
/** How long a tapped row stays marked. */
const markTime = 500

/** What in a row takes taps for itself. */
const controls = 'a[href], button, input, label, select, textarea, [role="button"], [tabindex="0"]'

/**
 * Rows of a store's records. The rows are the only element children of their parent, which carries the list's own
 * classes: style rules count them.
 *
 *     const store = new Store([{ name: 'Tea' }, { name: 'Scone' }])
 *     new List({ store, row: ({ name }) => listRow({ title: name }), onTap: ({ name }) => order(name) })
 *     store.add({ name: 'Cake' })
 *
 * For records that must be fetched first there is `LoadedList`.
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
  private hasLateRows = false
  private emptyText: ListConfig<T>['emptyText']

  constructor(config: ListConfig<T>) {
    super(config)
    if (config.cls) this.removeCls(config.cls)
    this.addCls(`x-list-frame ${config.scroll ? classes.scroller : ''}`)
    this.emptyEl.className = classes.emptyText
    this.emptyEl.hidden = true
    this.el.append(this.rowsEl, this.emptyEl)
    this.rowsEl.className = this.rowsClass()
    this.emptyText = config.emptyText
    this.store = config.store ?? new Store<T>()
    this.setStore(this.store)
    this.el.addEventListener('click', (event) => this.tapped(event))
    this.el.addEventListener('keydown', (event) => {
      if (event.key !== 'Enter' && event.key !== ' ') return
      const row = this.rowAt(event.target)
      if (!row || (event.target !== row && event.target !== markerOf(row))) return
      event.preventDefault()
      this.tapped(event)
    })
    this.watchSwipes()
    if (config.onPull) addPullToRefresh(this.el, config.onPull)
  }

  setStore(store: Store<T>): void {
    this.unfollow()
    this.store = store
    this.unfollow = store.follow((change) => this.follow(change))
    this.refresh()
  }

  /** Draws the rows anew, once the list is on the page. */
  refresh(): void {
    if (!this.rendered) return
    // Who has scrolled down stays there.
    const count = Math.max(firstRows, this.rows.length)
    this.drawing++
    this.rows = []
    this.rowsEl.remove()
    this.el.querySelectorAll('.x-list-group').forEach((group) => group.remove())
    this.rowsEl = document.createElement('div')
    this.rowsEl.className = this.rowsClass()
    this.emptyEl.before(this.rowsEl)
    this.showEmptyText()
    this.drawNext(count)
  }

  /** Replaces what is shown when there is no record. */
  setEmptyText(text: ListConfig<T>['emptyText']): void {
    this.emptyText = text
    this.showEmptyText()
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

  override on(event: string, fn: Handler, options?: { single?: boolean }): this {
    // A finger that moves sideways is ours then; the browser would scroll with it and end the swipe.
    if (event === 'itemswipe') this.el.style.touchAction = 'pan-y'
    return super.on(event, fn, options)
  }

  private follow(change: StoreChange): void {
    if (change === 'all') this.refresh()
    else if (change === 'added') this.appendRows()
    else this.redraw(change.updated)
  }

  private appendRows(): void {
    if (!this.rendered) return
    noteChange()
    this.showEmptyText()
    // Rows that are still to come bring the new ones along.
    if (!this.hasLateRows) this.drawNext(rowsPerFrame)
  }

  private redraw(position: number): void {
    const record = this.store.getAt(position)
    const row = this.rows[position]
    if (record && row) this.fillRow(row, record, position)
  }

  private showEmptyText(): void {
    const isEmpty = this.store.getCount() === 0
    this.emptyEl.hidden = !isEmpty
    render(isEmpty ? (this.emptyText ?? nothing) : nothing, this.emptyEl)
  }

  private rowsClass(): string {
    return `${classes.list} ${this.config.cls ?? ''}`.trim()
  }

  /** Draws some more rows, and the rest of them in later frames. */
  private drawNext(count: number): void {
    const records = this.store.all()
    const end = Math.min(this.rows.length + count, records.length)
    this.drawRows(records, this.rows.length, end)
    this.hasLateRows = end < records.length
    if (!this.hasLateRows) {
      this.fire('refresh', this)
      return
    }
    const { drawing } = this
    requestAnimationFrame(() =>
      setTimeout(() => {
        if (drawing === this.drawing && !this.destroyed) this.drawNext(rowsPerFrame)
      }),
    )
  }

  private drawRows(records: readonly T[], start: number, end: number): void {
    const { groupBy } = this.config
    const parent = document.createDocumentFragment()
    for (let position = start; position < end; position++) {
      const record = records[position] as T
      const row = document.createElement('div')
      row.dataset.position = String(position)
      this.fillRow(row, record, position)
      this.rows[position] = row
      if (groupBy) {
        const group = groupBy(record)
        const before = records[position - 1]
        if (!before || groupBy(before) !== group) this.addGroup(group)
        this.rowsEl.append(row)
      } else parent.append(row)
    }
    if (!groupBy) this.rowsEl.append(parent)
  }

  private fillRow(row: HTMLElement, record: T, position: number): void {
    const { rowCls, row: draw } = this.config
    const mark = row.classList.contains(classes.rowSelected) ? classes.rowSelected : ''
    row.className = [classes.row, rowCls?.(record, position), mark].filter(Boolean).join(' ')
    // What the row is comes before its own controls, also for who can't see it.
    render(html`<span class=${classes.rowMarker}></span>${draw(record, position)}`, row)
    if (!this.config.isReadOnly) makeReachable(row)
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
    if (this.config.isReadOnly) return
    const row = this.rowAt(event.target)
    const position = Number(row?.dataset.position)
    if (!row || this.rows[position] !== row || isForControl(event, row)) return
    row.classList.add(classes.rowSelected)
    this.fire('itemtap', this, position, row, event)
    const record = this.store.getAt(position)
    if (!this.config.onTap || !record) return
    setTimeout(() => row.classList.remove(classes.rowSelected), markTime)
    this.config.onTap(record, position, row)
  }

  private watchSwipes(): void {
    let start: PointerEvent | undefined
    let hasSwiped = false
    this.el.addEventListener('pointerdown', (event) => {
      start = event
      hasSwiped = false
    })
    this.el.addEventListener('pointermove', (event) => {
      if (!start || Math.abs(event.clientX - start.clientX) < 40) return
      if (Math.abs(event.clientY - start.clientY) > 20) return
      const row = this.rowAt(start.target)
      start = undefined
      hasSwiped = true
      if (row) this.fire('itemswipe', this, Number(row.dataset.position), row, event)
    })
    for (const end of ['pointerup', 'pointercancel']) {
      this.el.addEventListener(end, () => {
        start = undefined
        setTimeout(() => (hasSwiped = false))
      })
    }
    // A mouse clicks at the end of its way: that is no tap.
    this.el.addEventListener('click', (event) => hasSwiped && event.stopImmediatePropagation(), true)
  }
}

function markerOf(row: Element): HTMLElement | null {
  return row.querySelector<HTMLElement>(`:scope > .${classes.rowMarker}`)
}

/** The tap is meant for a control in the row, not for the row. */
function isForControl({ target }: Event, row: HTMLElement): boolean {
  const control = target instanceof Element ? target.closest(controls) : null
  return control !== null && control !== row && control !== markerOf(row) && row.contains(control)
}

/**
 * Lets the keyboard and screen readers reach a row. A button can't hold others: a row with controls of its own is none,
 * its marker, which lies over all of it, is the button instead.
 */
function makeReachable(row: HTMLElement): void {
  const marker = markerOf(row)
  if (!marker) return
  const own = [...row.querySelectorAll(controls)].filter((one) => one !== marker)
  const [button, other] = own.length > 0 ? [marker, row] : [row, marker]
  // Only the other one: a button that is taken off the way of the Tab key loses the focus.
  for (const name of ['role', 'tabindex', 'aria-label']) other.removeAttribute(name)
  button.tabIndex = 0
  button.setAttribute('role', 'button')
  if (button === marker) marker.setAttribute('aria-label', wordsBeside(own, row))
}

/** The words of a row that belong to none of its controls. */
function wordsBeside(own: readonly Element[], row: HTMLElement): string {
  const words: string[] = []
  const texts = document.createTreeWalker(row, NodeFilter.SHOW_TEXT)
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    if (!own.some((control) => control.contains(text))) words.push(text.textContent?.trim() ?? '')
  }
  return words.filter(Boolean).join(' ')
}
