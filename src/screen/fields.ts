import { render, type TemplateResult } from 'lit-html'
import { classes } from './classes.ts'
import { Component, type ComponentConfig } from './component.ts'
import { endsTyping } from './enterKey.ts'
import './fields.css'
import { Panel, type PanelConfig } from './panel.ts'
import { texts } from './texts.ts'

export interface FieldConfig<Value> extends ComponentConfig {
  /** The key of its value among the form's values. */
  name: string
  label?: string | undefined
  value?: Value | undefined
  disabled?: boolean | undefined
  /** The field can't be left empty. */
  required?: boolean | undefined
  /** Says what is wrong with a value; nothing when it is right. */
  check?(value: Value): string | undefined
}

type Control =
  HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement | HTMLButtonElement | HTMLFieldSetElement

/** A labelled control. Fires *change* (field, value) when the user has changed it; `setValue` is silent. */
export abstract class Field<Value = unknown> extends Component {
  declare readonly config: FieldConfig<Value>
  readonly name: string
  readonly control: Control
  protected readonly initial: Value | undefined
  protected readonly labelEl = document.createElement('span')
  private readonly errorEl = document.createElement('span')

  constructor(config: FieldConfig<Value>, control: Control, tag = 'label') {
    super(config, tag)
    this.name = config.name
    this.initial = config.value
    this.control = control
    this.addCls(classes.field)
    this.labelEl.className = 'x-field-label'
    control.name = config.name
    control.disabled = config.disabled ?? false
    control.addEventListener('change', () => this.changed())
    control.addEventListener('input', () => this.checkAgain())
    this.labelEl.id = `${this.id}-label`
    this.errorEl.id = `${this.id}-error`
    this.errorEl.className = 'x-field-error'
    this.el.append(this.labelEl, control, this.errorEl)
    if (config.required) control.setAttribute('aria-required', 'true')
    this.setLabel(config.label ?? '')
    this.setError(undefined)
  }

  abstract getValue(): Value
  abstract setValue(value: Value): void

  /** Back to the value it was made with. */
  abstract reset(): void

  /** A template may bring links and formatting. */
  setLabel(label: string | TemplateResult): void {
    if (typeof label === 'string') {
      const hasStar = !this.config.required || !label || label.endsWith('*')
      this.labelEl.textContent = hasStar ? label : `${label}*`
    } else {
      const words = document.createElement('span')
      render(label, words)
      this.labelEl.replaceChildren(words)
    }
    this.labelEl.hidden = !label
    setAttribute(this.control, 'aria-labelledby', label ? this.labelEl.id : '')
  }

  /** Whether the value may be sent. If not, the field says why until it has been mended. */
  check(): boolean {
    const problem = this.control.disabled ? undefined : this.problem()
    this.setError(problem)
    return !problem
  }

  /** Shows what is wrong, also what only the server knows; nothing takes it away. */
  setError(text: string | undefined): void {
    this.errorEl.textContent = text ?? ''
    this.errorEl.hidden = !text
    setAttribute(this.control, 'aria-invalid', text && 'true')
    setAttribute(this.control, 'aria-describedby', text && this.errorEl.id)
  }

  setDisabled(disabled: boolean): void {
    this.control.disabled = disabled
  }

  focus(): void {
    this.control.focus()
  }

  /** Closes the phone's keyboard. */
  blur(): void {
    this.control.blur()
  }

  /** The user has changed the value. */
  protected changed(): void {
    this.checkAgain()
    this.fire('change', this, this.getValue())
  }

  private checkAgain(): void {
    if (!this.errorEl.hidden) this.check()
  }

  private problem(): string | undefined {
    const { validity, validationMessage } = this.control
    // Browsers go on showing what they can't read as a number, such as "10-12", and call the field empty.
    if (validity.badInput) return validationMessage
    const value = this.getValue()
    const isEmpty = typeof value === 'string' ? !value.trim() : value === null || value === false
    if (isEmpty && this.config.required) return texts.fieldRequired
    return this.config.check?.(value)
  }
}

function setAttribute(element: Element, name: string, value: string | undefined): void {
  if (value) element.setAttribute(name, value)
  else element.removeAttribute(name)
}

export interface TextFieldConfig extends FieldConfig<string> {
  type?:
    'text' | 'number' | 'password' | 'email' | 'tel' | 'url' | 'search' | 'date' | 'multiline' | undefined
  placeholder?: string | undefined
  maxLength?: number | undefined
  readOnly?: boolean | undefined
  /** What browsers may fill in: "current-password", "email", ... */
  autocomplete?: string | undefined
}

/** What browsers may fill in where the field's name leaves them to guess. */
const known: Partial<Record<string, string>> = {
  email: 'email',
  tel: 'tel',
  search: 'off',
  number: 'off',
  password: 'off',
}

/** Anything typed. Its value is a text, for numbers too. */
export class TextField extends Field<string> {
  declare readonly control: HTMLInputElement | HTMLTextAreaElement

  constructor(config: TextFieldConfig) {
    const { type = 'text' } = config
    const control = document.createElement(type === 'multiline' ? 'textarea' : 'input')
    super(config, control)
    if (control instanceof HTMLInputElement) control.type = type
    else this.addCls('x-field-multiline')
    if (type === 'number') {
      control.inputMode = 'decimal'
      control.addEventListener('beforeinput', keepDecimals)
    }
    if (type !== 'text' && type !== 'multiline') control.setAttribute('autocapitalize', 'off')
    if (config.placeholder) control.placeholder = config.placeholder
    if (config.maxLength !== undefined) control.maxLength = config.maxLength
    const { autocomplete = known[type] } = config
    if (autocomplete) control.setAttribute('autocomplete', autocomplete)
    control.readOnly = config.readOnly ?? false
    this.reset()
  }

  getValue(): string {
    return this.control.value
  }

  setValue(value: string): void {
    this.control.value = value
    // What was wrong was the value before.
    this.setError(undefined)
  }

  reset(): void {
    this.setValue(this.initial ?? '')
  }
}

/**
 * Where prices have a comma people type one. A browser in a language with a point drops it: 2,50 would become 250. A keyboard
 * that composes what it types can't be held back.
 */
export function keepDecimals(event: Event): void {
  const { data, cancelable } = event as InputEvent
  const knowsCommas = (0.5).toLocaleString().includes(',')
  if (!cancelable || knowsCommas || texts.decimalMark !== ',' || !data?.includes(',')) return
  event.preventDefault()
  // Nothing else writes at the caret of a number field.
  document.execCommand('insertText', false, data.replace(',', '.'))
}

interface CheckFieldConfig extends FieldConfig<boolean> {
  /** A switch instead of a box to tick. */
  toggle?: boolean | undefined
}

export class CheckField extends Field<boolean> {
  declare readonly control: HTMLInputElement

  constructor(config: CheckFieldConfig) {
    const control = document.createElement('input')
    control.type = 'checkbox'
    super(config, control)
    this.addCls('x-field-check')
    if (config.toggle) {
      control.className = 'x-toggle'
      control.setAttribute('role', 'switch')
    }
    this.reset()
  }

  getValue(): boolean {
    return this.control.checked
  }

  setValue(value: boolean): void {
    this.control.checked = value
  }

  reset(): void {
    this.setValue(this.initial ?? false)
  }
}

export interface SelectOption {
  value: string | number
  text: string
}

interface SelectFieldConfig extends FieldConfig<string | number> {
  options?: readonly SelectOption[] | undefined
}

/** One of several options; the first one until another is chosen. */
export class SelectField extends Field<string | number | null> {
  declare readonly control: HTMLSelectElement
  options: readonly SelectOption[] = []

  constructor(config: SelectFieldConfig) {
    super(config, document.createElement('select'))
    this.addCls('x-field-select')
    this.control.className = classes.selectText
    this.setOptions(config.options ?? [])
    this.reset()
  }

  /** Replaces the options. The chosen value stays if it is still there. */
  setOptions(options: readonly SelectOption[]): void {
    const value = this.getValue()
    this.options = options
    this.control.replaceChildren(
      ...options.map(({ text }) => Object.assign(document.createElement('option'), { text })),
    )
    this.setValue(value)
  }

  /** Null when there are no options. */
  getValue(): string | number | null {
    return this.options[this.control.selectedIndex]?.value ?? null
  }

  /** A number and its text count as the same value. An unknown value chooses the first option. */
  setValue(value: string | number | null): void {
    const position = this.options.findIndex((option) => String(option.value) === String(value))
    this.control.selectedIndex = position < 0 && this.options.length > 0 ? 0 : position
  }

  reset(): void {
    this.setValue(this.initial ?? null)
  }
}

/** Closes the phone's keyboard, whichever field has it open. */
export function closeKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/**
 * A panel that knows the fields in it, at any depth. Enter in a field of one line fires *submit* (form, values).
 *
 *     const form = new Form({ items: [new TextField({ name: 'email', label: 'E-mail', type: 'email', required: true })] })
 *     form.add(submitButton({ text: 'Book', form, send: () => book(form.getValues()) }))
 */
export class Form extends Panel {
  constructor(config: PanelConfig) {
    super(config)
    this.addCls(classes.form)
    this.el.addEventListener('keydown', (event) => {
      if (!endsTyping(event) || !(event.target instanceof HTMLInputElement)) return
      event.preventDefault()
      // The phone's keyboard closes, and the field says what has changed.
      event.target.blur()
      this.fire('submit', this, this.getValues())
    })
  }

  getFields(): Field[] {
    return fieldsIn(this)
  }

  getField(name: string): Field | undefined {
    return this.getFields().find((field) => field.name === name)
  }

  getValues(): Record<string, unknown> {
    return Object.fromEntries(this.getFields().map((field) => [field.name, field.getValue()]))
  }

  /** Sets the fields that are named. */
  setValues(values: Record<string, unknown>): void {
    for (const field of this.getFields()) {
      if (Object.hasOwn(values, field.name)) field.setValue(values[field.name])
    }
  }

  reset(): void {
    for (const field of this.getFields()) {
      field.reset()
      field.setError(undefined)
    }
  }

  /** Whether the values may be sent. Each wrong field says why, and the first one gets the focus. Hidden ones don't count. */
  check(): boolean {
    const wrong = fieldsIn(this, ({ shown }) => shown).filter((field) => !field.check())
    wrong[0]?.focus()
    return wrong.length === 0
  }
}

function fieldsIn(panel: Panel, isWanted: (item: Component) => boolean = () => true): Field[] {
  return panel.items
    .filter(isWanted)
    .flatMap((item) =>
      item instanceof Field ? (item as Field) : item instanceof Panel ? fieldsIn(item, isWanted) : [],
    )
}
