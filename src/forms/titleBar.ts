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
  const { options } = form
  if (hasRecordButtons(options) && !form.autosave) {
    const cancel = () => {
      options.onCancel?.()
      form.close()
    }
    const back = button.createHeaderConfig({ text: 'Cancel', handler: cancel })
    return { back, buttons: saveButton(form), onBack: cancel }
  }
  return { back: backButtonOf(form, { preventBurgerButton: true }), buttons: [], onBack: () => goBack(form) }
}

/** The button by which a form is left. On the page of a tab it may be the side menu's burger. */
export function backButtonOf(form: FormWidget, options: { preventBurgerButton?: boolean } = {}): Item {
  const { tab } = form
  const text = tab?.backButtonText ? String(tab.backButtonText) : undefined
  return button.createBackConfig({ ...options, tab_json: tab, text, handler: () => goBack(form) })
}

/** A record is saved first. One that could not be kept stays open. */
function goBack(form: FormWidget): void {
  const { options } = form
  if (hasRecordButtons(options) && (!form.panel.check() || form.save() === false)) return
  if (options.onBack) options.onBack(form)
  else form.close()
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
