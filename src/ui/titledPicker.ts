import { classes } from '../screen/classes.ts'
import { Component, Panel, type PanelConfig } from '../screen/index.ts'
import {
  Picker,
  Slot,
  type Column,
  type PickerConfig,
  type SlotConfig,
  type SlotValue,
} from '../screen/picker.ts'
import './controls.css'

/** A column with a title row above its slot. */
export class TitledPickerSlot extends Panel implements Column {
  readonly name: string
  slot: Slot | undefined

  constructor(config: PanelConfig & { name: string }) {
    super({
      ...config,
      cls: 'x-picker-column',
      flex: 1,
      layout: 'fit',
      dockedItems: [new Component({ cls: 'x-picker-slot-title', content: config.title ?? '' })],
    })
    this.name = config.name
    const [first] = this.items
    this.slot = first instanceof Slot ? first : undefined
  }

  getSlot(): Slot | undefined {
    return this.slot
  }

  getValue(): SlotValue | undefined {
    return this.slot?.getValue()
  }

  setValue(value: SlotValue, animate?: boolean): void {
    this.slot?.setValue(value, animate)
  }

  setSelectedNode(node: number | Element, animate?: boolean): void {
    this.slot?.setSelectedNode(node, animate)
  }
}

/** A picker whose columns have titles, and that may have one itself, between Cancel and Done. */
export class TitledPicker extends Picker {
  constructor(config: PickerConfig) {
    super({ ...config, cls: `${classes.titledPicker} ${config.cls ?? ''}` })
    if (!config.title) return
    this.bar.setTitle(config.title)
    this.bar.el.querySelector(`.${classes.toolbarTitle}`)?.classList.add(classes.pickerTitle)
  }

  protected override makeColumn(config: SlotConfig): Column {
    // All title rows are of one height, also those without a title.
    const title = config.title || '\u00a0'
    return new TitledPickerSlot({ name: config.name, title, items: [new Slot(config)] })
  }
}
