import type { Item } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import type { FormWidget } from './form.ts'
import type { FormOptions } from './types.ts'

/** Whether the title bar is that of a form which hands its record to its parent. */
export function hasRecordButtons({ submitType }: FormOptions): boolean {
  return Boolean(submitType) && submitType !== 'searchDirectory' && submitType !== 'url'
}

/** What stands in a form's title bar: its way back, and its save button if it has one. */
export function titleBarOf(form: FormWidget): { back: Item; buttons: Item[] } {
  const { options, tab } = form
  if (hasRecordButtons(options) && !form.autosave)
    return { back: cancelButton(form), buttons: saveButton(form) }
  const leave = hasRecordButtons(options) ? () => form.saveAndClose() : () => form.close()
  const back = button.createBackConfig({
    tab_json: tab,
    preventBurgerButton: true,
    handler: () => (options.onBack ? options.onBack(form) : leave()),
  })
  return { back, buttons: [] }
}

function cancelButton(form: FormWidget): Item {
  return button.createHeaderConfig({
    text: 'Cancel',
    handler: () => {
      form.options.onCancel?.()
      form.close()
    },
  })
}

function saveButton(form: FormWidget): Item[] {
  const { saveButton: text = 'Save', saveButtonFn } = form.options
  if (text === false) return []
  const save = () => {
    if (saveButtonFn) saveButtonFn(form.getData(), form)
    else if (form.isValid()) form.saveAndClose()
  }
  return [{ xtype: 'spacer' }, button.createHeaderConfig({ text, cls: 'saveButton', handler: save })]
}
