import { Field, type FieldConfig } from '../../screen/fields.ts'
import { toast } from '../../ui/toast.ts'
import './fields.css'

interface SliderFieldConfig extends FieldConfig<number | undefined> {
  min: number
  max: number
}

/** How far above the slider its value appears, in pixels. */
const toastDistance = 80

/** A whole number between two others. "??" in its label stands for the value. */
export class SliderField extends Field<number | undefined> {
  declare readonly config: SliderFieldConfig
  declare readonly control: HTMLInputElement

  constructor(config: SliderFieldConfig) {
    const control = document.createElement('input')
    control.type = 'range'
    control.min = String(config.min)
    control.max = String(config.max)
    super(config, control)
    this.addCls('form_slider')
    control.addEventListener('input', () => this.moved())
    this.reset()
  }

  getValue(): number {
    return Number(this.control.value)
  }

  /** Without a value it goes to its start. */
  setValue(value: number | undefined): void {
    this.control.value = String(value ?? this.config.min)
    this.setLabel((this.config.label ?? '').replace('??', this.control.value))
  }

  reset(): void {
    this.setValue(this.initial)
  }

  private moved(): void {
    this.setValue(this.getValue())
    const top = this.el.getBoundingClientRect().top - toastDistance
    toast.af_notify({ text: this.control.value, top: Math.max(0, top) })
  }
}
