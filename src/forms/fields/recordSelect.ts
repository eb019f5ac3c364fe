import { SelectField } from '../../screen/fields.ts'

/** A select that keeps its first value also when that is no longer on offer, and shows it, until another one is chosen. */
export class RecordSelect extends SelectField {
  declare private kept: string | number | null

  override getValue(): string | number | null {
    return super.getValue() ?? this.kept ?? null
  }

  override setValue(value: string | number | null): void {
    const { options, control } = this
    control.options[options.length]?.remove()
    super.setValue(value)
    const isOnOffer = options.some((option) => String(option.value) === String(value))
    this.kept = isOnOffer || value === '' || value !== this.initial ? null : value
    if (this.kept === null) return
    const text = String(this.kept)
    control.add(Object.assign(document.createElement('option'), { text, disabled: true }))
    control.selectedIndex = options.length
  }
}
