import { Field, type FieldConfig } from '../screen/fields.ts'

/** Holds a value of any kind that the user doesn't see. */
export class HiddenField extends Field<unknown> {
  private held: unknown

  constructor(config: FieldConfig<unknown>) {
    const control = document.createElement('input')
    control.type = 'hidden'
    super({ ...config, hidden: true }, control)
    this.held = config.value ?? ''
  }

  getValue(): unknown {
    return this.held
  }

  setValue(value: unknown): void {
    this.held = value
  }

  reset(): void {
    this.setValue(this.initial ?? '')
  }
}
