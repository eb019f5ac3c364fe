import { dataStores } from '../../core/dataStores.ts'
import { local } from '../../core/local.ts'
import { Panel, type Component } from '../../screen/index.ts'
import type { TextField } from '../../screen/fields.ts'
import { valuePicker } from '../../ui/valuePicker.ts'
import type { FormField } from '../formField.ts'
import { enter } from './enter.ts'
import './fields.css'

/** The data store that remembers what was entered in a field; undefined when nothing does. */
export function memoryStoreOf({ name, definition, option }: FormField): string | undefined {
  if (typeof option.inputMem === 'string' && option.inputMem) return option.inputMem
  return option.inputMem || definition.type.endsWith('_mem') ? `${name}_mem` : undefined
}

/** The input with a button beside it, which offers what was entered before. */
export function withMemory(input: TextField, field: FormField): Panel {
  const store = memoryStoreOf(field) ?? ''
  addPresets(store, field.option.mem_preset)
  const choose = ({ el }: Component) => {
    // Closes the phone's keyboard, and the picker gives the focus back.
    el.focus()
    valuePicker.AF_valuePicker(
      field.label,
      (position) => {
        valuePicker.AF_valuePicker_panel?.hide_anim()
        enter(input, String(dataStores.getDataStore_getItem(store, position) ?? ''))
      },
      { dataStore_name: store },
    )
  }
  return new Panel({
    cls: 'form_memory_row',
    items: [
      input,
      {
        xtype: 'button',
        ui: 'plain',
        cls: 'form_el_text_mem_button',
        label: 'Earlier entries',
        handler: choose,
      },
    ],
  })
}

/** The first texts on offer. They come back only once the user has removed every text. */
function addPresets(store: string, presets: unknown): void {
  const key = `form_memPreset_${store}`
  if (!Array.isArray(presets) || presets.length === 0) return
  if (local.getItem(key) && dataStores.getDataStore(store).getCount() > 0) return
  try {
    for (const text of presets) dataStores.dataStore_addItem(store, text)
    local.keep(key, '1')
  } catch {
    // The device has no room for them: the field works without.
  }
}
