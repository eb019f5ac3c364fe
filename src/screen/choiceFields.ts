import { render, type TemplateResult } from 'lit-html'
import { classes } from './classes.ts'
import './controls.css'
import { Field, type FieldConfig, type SelectOption } from './fields.ts'

/** Its text may have links and formatting. */
interface RadioOption extends Omit<SelectOption, 'text'> {
  text: string | TemplateResult
}

interface RadioFieldConfig extends FieldConfig<string | number | null> {
  options: readonly RadioOption[]
}

/**
 * One of a few options, all in sight; none until one is chosen or given.
 *
 *     new RadioField({ name: 'size', label: 'Size', options: [{ value: 's', text: 'Small' }, { value: 'l', text: 'Large' }] })
 */
export class RadioField extends Field<string | number | null> {
  protected readonly radios: readonly HTMLInputElement[]
  private readonly options: readonly RadioOption[]
  /** The first value, which may not be on offer. */
  private kept: string | number | null = null

  constructor(config: RadioFieldConfig) {
    const control = document.createElement('fieldset')
    super(config, control, 'div')
    this.addCls('x-field-radio')
    control.setAttribute('role', 'radiogroup')
    this.options = config.options
    this.radios = config.options.map(() => document.createElement('input'))
    this.radios.forEach((radio, position) => {
      const label = document.createElement('label')
      radio.type = 'radio'
      // A name of its own: radios of equal names in two forms are not one group.
      radio.name = this.id
      label.append(radio)
      const { text = '' } = config.options[position] ?? {}
      if (typeof text === 'string') label.append(text)
      else render(text, label.appendChild(document.createElement('span')))
      control.append(label)
    })
    this.reset()
  }

  getValue(): string | number | null {
    return this.options[this.radios.findIndex(({ checked }) => checked)]?.value ?? (this.kept || null)
  }

  /**
   * A number and its text count as the same value. An unknown one chooses none; the first value stays all the same
   * until one is chosen.
   */
  setValue(value: string | number | null): void {
    this.kept = value === this.initial ? value : null
    this.radios.forEach((radio, position) => {
      radio.checked = String(this.options[position]?.value) === String(value)
    })
  }

  reset(): void {
    this.setValue(this.initial ?? null)
  }

  override focus(): void {
    const chosen = this.radios.find(({ checked }) => checked) ?? this.radios[0]
    chosen?.focus()
  }
}

/**
 * Buttons side by side of which one is pressed: the views of a screen, a choice of two or three words.
 *
 *     new SegmentedButton({ name: 'view', label: 'View', options, value: 'list', listeners: { change: showView } })
 */
export class SegmentedButton extends RadioField {
  constructor(config: RadioFieldConfig) {
    super(config)
    this.control.classList.add(classes.segmented)
    for (const { parentElement: label } of this.radios) label?.classList.add(classes.button)
    this.markChosen()
  }

  override setValue(value: string | number | null): void {
    super.setValue(value)
    this.markChosen()
  }

  protected override changed(): void {
    this.markChosen()
    super.changed()
  }

  private markChosen(): void {
    for (const { checked, parentElement: label } of this.radios) {
      label?.classList.toggle(classes.buttonPressed, checked)
    }
  }
}
