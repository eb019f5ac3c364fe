import { Field, type FieldConfig } from '../screen/fields.ts'

/** Holds a value of any kind that the user doesn't see. */
export class HiddenField extends Field<unknown> {
  declare private held: unknown

  constructor(config: FieldConfig<unknown>) {
    const control = document.createElement('input')
    control.type = 'hidden'
    super({ ...config, hidden: true }, control)
    this.reset()
  }

  getValue(): unknown {
    return this.held
  }

  setValue(value: unknown): void {
    this.held = value
  }

  /** A field that comes back into sight shows its other parts. */
  override show(): this {
    return this
  }

  reset(): void {
    this.held = this.initial ?? ''
  }
}
