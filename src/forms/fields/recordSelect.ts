import { SelectField } from '../../screen/fields.ts'

/** A select that keeps its first value also when that is no longer on offer, and shows it, until another one is chosen. */
export class RecordSelect extends SelectField {
  /** The first value stands behind the options while it counts. */
  override getValue(): string | number | null {
    const isFirst = this.control.selectedIndex >= this.options.length
    return isFirst ? (this.initial ?? null) : super.getValue()
  }

  override setValue(value: string | number | null): void {
    const { options, control } = this
    control.options[options.length]?.remove()
    super.setValue(value)
    const isOnOffer = options.some((option) => String(option.value) === String(value))
    if (isOnOffer || value == null || value === '' || value !== this.initial) return
    control.add(Object.assign(document.createElement('option'), { text: String(value), disabled: true }))
    control.selectedIndex = options.length
  }
}
