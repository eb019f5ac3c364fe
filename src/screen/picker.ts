import { html } from 'lit-html'
import type { AnimationOption } from './animation.ts'
import { classes } from './classes.ts'
import { Component, type ComponentConfig } from './component.ts'
import { Panel, type PanelConfig } from './panel.ts'
import { texts } from './texts.ts'
import { Toolbar } from './toolbar.ts'
import './controls.css'

export type SlotValue = string | number

export interface SlotEntry {
  text: string
  value: SlotValue
}

export interface SlotConfig extends ComponentConfig {
  /** The key of its value among the picker's values. */
  name: string
  title?: string | undefined
  data?: readonly SlotEntry[] | undefined
  /** The first entry when missing. */
  value?: SlotValue | undefined
}

/** A column's part of the picker: the slot itself, or what is wrapped around it. */
export interface Column extends Component {
  readonly name: string
  getValue(): SlotValue | undefined
  setValue(value: SlotValue, animate?: boolean): void
}

const defaultRowHeight = 40
/** Without a scroll event for so long, the column stands still. */
const restTime = 100

/** One spinning column. Fires *pick* (slot, value) when the user has chosen another entry. */
export class Slot extends Component implements Column {
  readonly name: string
  entries: readonly SlotEntry[] = []
  private position = 0
  private told = 0
  /** The wheel is rolling to a chosen entry: what passes by on the way doesn't count. */
  private isRolling = false
  private rest = 0

  constructor(config: SlotConfig) {
    super(config)
    this.name = config.name
    this.addCls('x-picker-slot')
    this.el.tabIndex = 0
    this.el.setAttribute('role', 'listbox')
    this.el.setAttribute('aria-label', config.title?.trim() || config.name)
    this.el.addEventListener('scroll', () => this.scrolled(), { passive: true })
    for (const start of ['pointerdown', 'wheel']) {
      this.el.addEventListener(start, () => (this.isRolling = false), { passive: true })
    }
    this.el.addEventListener('click', (event) => this.tapped(event))
    this.el.addEventListener('keydown', (event) => this.keyPressed(event))
    this.setData(config.data ?? [])
    if (config.value !== undefined) this.setValue(config.value)
  }

  getValue(): SlotValue | undefined {
    return this.entries[this.position]?.value
  }

  /** Goes to the entry with that value; a value that isn't there changes nothing. */
  setValue(value: SlotValue, animate = false): void {
    const position = this.entries.findIndex((entry) => entry.value === value)
    if (position >= 0) this.setSelectedNode(position, animate)
  }

  /** Goes to an entry, by position or by its element. */
  setSelectedNode(node: number | Element, animate = false): void {
    const position = typeof node === 'number' ? node : this.rows.indexOf(node)
    if (!this.entries[position]) return
    this.told = position
    this.mark(position)
    this.place(animate)
  }

  /** Replaces the entries. The chosen value stays if it is still there. */
  setData(entries: readonly SlotEntry[]): void {
    const value = this.getValue()
    this.entries = entries
    this.setContent(html`${entries.map(({ text }) => html`<div role="option">${text}</div>`)}`)
    const kept = entries.findIndex((entry) => entry.value === value)
    this.setSelectedNode(Math.max(0, kept))
  }

  /** Scrolls the chosen entry to the middle; possible only while the column is to be seen. */
  place(animate = false): void {
    const top = this.position * this.rowHeight()
    if (Math.abs(this.el.scrollTop - top) < 1) return
    this.isRolling = true
    if (animate) this.el.scrollTo({ top, behavior: 'smooth' })
    else this.el.scrollTop = top
  }

  private get rows(): Element[] {
    return [...this.el.children]
  }

  private rowHeight(): number {
    // Not rounded: over ninety years, half a pixel makes a row.
    return this.rows[0]?.getBoundingClientRect().height || defaultRowHeight
  }

  private mark(position: number): void {
    this.position = position
    this.rows.forEach((row, at) => row.setAttribute('aria-selected', String(at === position)))
  }

  private scrolled(): void {
    clearTimeout(this.rest)
    this.rest = window.setTimeout(() => {
      this.isRolling = false
      this.tellPick()
    }, restTime)
    if (this.isRolling) return
    const position = Math.round(this.el.scrollTop / this.rowHeight())
    if (this.entries[position] && position !== this.position) this.mark(position)
  }

  private tapped(event: Event): void {
    const row = event.target instanceof Element ? event.target.closest('[role=option]') : null
    if (row) this.choose(this.rows.indexOf(row))
  }

  private keyPressed(event: KeyboardEvent): void {
    const steps: Partial<Record<string, number>> = {
      ArrowUp: this.position - 1,
      ArrowDown: this.position + 1,
      Home: 0,
      End: this.entries.length - 1,
    }
    const position = steps[event.key]
    if (position === undefined) return
    event.preventDefault()
    this.choose(position)
  }

  private choose(position: number): void {
    if (!this.entries[position]) return
    this.mark(position)
    this.place(true)
    this.tellPick()
  }

  private tellPick(): void {
    if (this.position === this.told || this.destroyed) return
    this.told = this.position
    this.fire('pick', this, this.getValue())
  }
}

export interface PickerConfig extends PanelConfig {
  slots: readonly SlotConfig[]
  doneText?: string | undefined
  cancelText?: string | undefined
}

/**
 * A sheet from the bottom with one spinning column per value. In forms, use `DateField` or `TimeField`.
 *
 *     const picker = new Picker({ label: 'Guests', slots: [{ name: 'guests', data: [{ text: 'Two', value: 2 }] }] })
 *     picker.on('change', (_: Picker, { guests }: Columns) => book(guests))
 *     picker.show()
 *
 * Events: *pick* (picker, values, column) when a column has
 * come to rest on another entry, *change* (picker, values) after Done, *cancel* (picker).
 */
export class Picker extends Panel {
  readonly columns: readonly Column[]
  readonly bar: Toolbar

  constructor(config: PickerConfig) {
    const bar = new Toolbar({
      ui: 'light',
      cls: classes.pickerBar,
      items: [
        {
          xtype: 'button',
          text: config.cancelText ?? texts.pickerCancel,
          ui: 'plain',
          handler: () => this.cancel(),
        },
        { xtype: 'spacer' },
        {
          xtype: 'button',
          text: config.doneText ?? texts.pickerDone,
          ui: 'plain',
          cls: 'x-picker-done',
          handler: () => this.done(),
        },
      ],
    })
    super({
      ...config,
      label: config.label ?? config.title ?? config.slots.map(({ title, name }) => title ?? name).join(', '),
      cls: `${classes.picker} ${config.cls ?? ''}`,
      layout: 'hbox',
      floating: true,
      modal: true,
      dockedItems: [bar, ...(config.dockedItems ?? [])],
      items: [],
    })
    this.bar = bar
    this.columns = config.slots.map((slot) => {
      const column = this.makeColumn(slot)
      this.add(column)
      slotOf(column).on('pick', () => void this.fire('pick', this, this.getValue(), column))
      return column
    })
    this.el.addEventListener('keydown', (event) => {
      const isOnColumn = event.target instanceof Element && event.target.matches('[role=listbox]')
      if (event.key === 'Enter' && isOnColumn) this.done()
    })
  }

  /** The values by column name. */
  getValue(): Columns {
    return Object.fromEntries(this.columns.map((column) => [column.name, column.getValue()]))
  }

  /** Sets the columns that are named. */
  setValue(values: Columns, animate = false): void {
    for (const column of this.columns) {
      const value = Object.hasOwn(values, column.name) ? values[column.name] : undefined
      if (value !== undefined) column.setValue(value, animate)
    }
  }

  /** The spinning column of that name. */
  getSlot(name: string): Slot | undefined {
    const column = this.columns.find((one) => one.name === name)
    return column && slotOf(column)
  }

  done(): void {
    this.hide()
    this.fire('change', this, this.getValue())
  }

  override cancel(): void {
    this.hide()
    this.fire('cancel', this)
  }

  override show(option: AnimationOption = { type: 'slide', direction: 'up' }): this {
    return super.show(option)
  }

  override hide(option: AnimationOption = { type: 'slide', direction: 'down' }): this {
    return super.hide(option)
  }

  protected makeColumn(config: SlotConfig): Column {
    return new Slot({ ...config, flex: config.flex ?? 1 })
  }

  protected override onShown(): void {
    super.onShown()
    for (const column of this.columns) slotOf(column).place()
    this.el.querySelector<HTMLElement>('[role=listbox]')?.focus({ preventScroll: true })
  }
}

/** The values of a picker's columns by their names. */
export type Columns = Record<string, SlotValue | undefined>

/** The slot of a column that may be wrapped. */
function slotOf(column: Column): Slot {
  return column instanceof Slot ? column : (column as Column & { slot: Slot }).slot
}
