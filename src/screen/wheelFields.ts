import { classes } from './classes.ts'
import './controls.css'
import { closeKeyboard, Field, type FieldConfig } from './fields.ts'
import { Picker, type Columns, type SlotConfig } from './picker.ts'

/** A field whose value is chosen on the wheels of a picker. A tap, Enter or an arrow key opens it. */
export abstract class WheelField<Value> extends Field<Value> {
  declare readonly control: HTMLButtonElement
  declare private value: Value
  private picker: Picker | undefined

  constructor(config: FieldConfig<Value>) {
    const control = document.createElement('button')
    control.type = 'button'
    control.setAttribute('role', 'combobox')
    control.setAttribute('aria-haspopup', 'dialog')
    control.setAttribute('aria-expanded', 'false')
    super(config, control)
    this.addCls('x-field-select')
    control.className = classes.selectText
    control.addEventListener('click', () => this.open())
    control.addEventListener('keydown', (event) => {
      if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
      event.preventDefault()
      this.open()
    })
  }

  getValue(): Value {
    return this.value
  }

  setValue(value: Value): void {
    this.value = value
    this.control.textContent = this.textOf(value)
  }

  open(): void {
    if (this.picker && !this.picker.destroyed) return
    closeKeyboard()
    const picker = this.makePicker(this.value)
    this.picker = picker
    this.control.setAttribute('aria-expanded', 'true')
    picker.on('hide', () => this.control.setAttribute('aria-expanded', 'false'))
    picker.on('change', (_: Picker, columns: Columns) => {
      this.setValue(this.fromColumns(columns))
      this.changed()
    })
    // The picker gives the focus back to where it was.
    this.focus()
    picker.show()
  }

  override destroy(): void {
    this.picker?.destroy()
    super.destroy()
  }

  /** How the field shows a value. */
  protected abstract textOf(value: Value): string

  /** A picker for one showing, which stands at the value. */
  protected abstract makePicker(value: Value): Picker

  protected abstract fromColumns(columns: Columns): Value
}

export interface PickerFieldConfig extends FieldConfig<Columns | null> {
  slots: readonly SlotConfig[]
}

/**
 * One or more values from wheels; null until they have been chosen or given.
 *
 *     new PickerField({ name: 'table', label: 'Table for', slots: [{ name: 'guests', data: [{ text: '2 guests', value: 2 }] }] })
 */
export class PickerField extends WheelField<Columns | null> {
  private readonly slots: readonly SlotConfig[]

  constructor(config: PickerFieldConfig) {
    super(config)
    this.slots = config.slots
    this.reset()
  }

  reset(): void {
    this.setValue(this.initial ?? null)
  }

  protected textOf(value: Columns | null): string {
    if (!value) return ''
    const chosen = this.slots.map(
      ({ name, data }) => data?.find((entry) => entry.value === value[name])?.text,
    )
    return chosen.filter(Boolean).join(' ')
  }

  protected makePicker(value: Columns | null): Picker {
    const picker = new Picker({ slots: this.slots, label: this.config.label, destroyOnHide: true })
    if (value) picker.setValue(value)
    return picker
  }

  protected fromColumns(columns: Columns): Columns {
    return columns
  }
}
