import type { Item } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import type { FormWidget } from './form.ts'
import type { FormOptions } from './types.ts'

/** Whether the title bar is that of a form which hands its record to its parent. */
export function hasRecordButtons({ submitType }: FormOptions): boolean {
  return Boolean(submitType) && submitType !== 'searchDirectory' && submitType !== 'url'
}

/** What stands in a form's title bar: its way back, and its save button if it has one. The phone's back key does the same. */
export function titleBarOf(form: FormWidget): { back: Item; buttons: Item[]; onBack: () => void } {
  const { options, tab } = form
  const isRecord = hasRecordButtons(options)
  if (isRecord && !form.autosave) {
    const cancel = () => {
      options.onCancel?.()
      form.close()
    }
    const back = button.createHeaderConfig({ text: 'Cancel', handler: cancel })
    return { back, buttons: saveButton(form), onBack: cancel }
  }
  const leave = () => {
    if (options.onBack) options.onBack(form)
    else if (isRecord) form.saveAndClose()
    else form.close()
  }
  const text = tab?.backButtonText ? String(tab.backButtonText) : undefined
  const back = button.createBackConfig({ tab_json: tab, text, preventBurgerButton: true, handler: leave })
  return { back, buttons: [], onBack: leave }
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
