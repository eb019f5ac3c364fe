import { Field, type FieldConfig } from '../../screen/fields.ts'
import { toast } from '../../ui/toast.ts'
import './fields.css'

export interface SliderFieldConfig extends FieldConfig<number> {
  min: number
  max: number
}

/** How far above the slider its value appears, in pixels. */
const toastDistance = 80

/** A whole number between two others. "??" in its label stands for the value. */
export class SliderField extends Field<number> {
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

  setValue(value: number): void {
    this.control.value = String(value)
    this.setLabel((this.config.label ?? '').replace('??', this.control.value))
  }

  reset(): void {
    this.setValue(this.initial ?? this.config.min)
  }

  private moved(): void {
    this.setValue(this.getValue())
    const top = this.el.getBoundingClientRect().top - toastDistance
    toast.af_notify({ text: this.control.value, top: Math.max(0, top) })
  }
}
