import { Field, type FieldConfig } from '../../screen/fields.ts'
import { toast } from '../../ui/toast.ts'
import './fields.css'

type SliderValue = number | string | undefined

interface SliderFieldConfig extends FieldConfig<SliderValue> {
  min: number
  max: number
}

/** How far above the slider its value appears, in pixels. */
const toastDistance = 80

/** A whole number between two others. "??" in its label stands for the value. */
export class SliderField extends Field<SliderValue> {
  declare readonly config: SliderFieldConfig
  declare readonly control: HTMLInputElement
  /** A first value that is no place on the slider: it stays until somebody moves it. */
  private kept: SliderValue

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

  getValue(): SliderValue {
    return this.kept ?? Number(this.control.value)
  }

  /** Without a value it goes to its start. */
  setValue(value: SliderValue): void {
    this.control.value = String(value ?? this.config.min)
    this.kept = value === this.initial && Number(value) !== Number(this.control.value) ? value : undefined
    this.setLabel((this.config.label ?? '').replace('??', String(this.getValue())))
  }

  reset(): void {
    this.setValue(this.initial)
  }

  private moved(): void {
    this.setValue(Number(this.control.value))
    const top = this.el.getBoundingClientRect().top - toastDistance
    toast.af_notify({ text: this.control.value, top: Math.max(0, top) })
  }
}
