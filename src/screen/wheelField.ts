import { classes } from './classes.ts'
import './controls.css'
import { closeKeyboard, Field, type FieldConfig } from './fields.ts'
import { Picker, type Columns } from './picker.ts'

/**
 * A field whose value is chosen on the wheels of a picker, and is an empty text until then. A tap, Enter or an arrow key
 * opens it.
 */
export abstract class WheelField<Config extends FieldConfig<string>> extends Field<string> {
  declare readonly config: Config
  declare readonly control: HTMLButtonElement
  declare private value: string
  private picker: Picker | undefined

  constructor(config: Config) {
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
    this.reset()
  }

  reset(): void {
    this.setValue(this.initial ?? '')
  }

  getValue(): string {
    return this.value
  }

  setValue(value: string): void {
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
  protected abstract textOf(value: string): string

  /** A picker for one showing, which stands at the value. */
  protected abstract makePicker(value: string): Picker

  protected abstract fromColumns(columns: Columns): string
}
