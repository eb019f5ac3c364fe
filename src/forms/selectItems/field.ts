import type { Component } from '../../screen/index.ts'
import { Button } from '../../screen/button.ts'
import { closeKeyboard } from '../../screen/fields.ts'
import type { FieldType } from '../fieldTypes.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { recordChooser, type RecordsApi } from './chooseRecords.ts'
import { ChosenRecords } from './chosenRecords.ts'
import './selectItems.css'

/** Fields whose records are picked from a service's list. */
export const selectItemFields: Record<string, FieldType> = {
  selectItemList: {
    autosave: 'state',
    build(field, form) {
      const { name, label, option } = field
      if (!option.api) return undefined
      const open = () => {
        closeKeyboard()
        scrollBack.note(form, field, button)
        void recordChooser.open(form, field)
      }
      const template = (option.api as RecordsApi).listView ?? ''
      const chosen = new ChosenRecords({ name, value: form.record?.[name] }, template, open)
      const button = new Button({
        cls: 'subformButton selectItemListButton leads-on',
        text: label,
        ui: 'plain',
        handler: open,
      })
      if ('autoOpen' in option) form.autoOpen = open
      // A field that comes back into sight may have nothing to list.
      return [chosen, button, { items: [chosen.list] }]
    },
  },
}

export const scrollBack = {
  /** Brings this part of the form back into sight when the screen that it opens has closed, where the field asks for it. */
  note(form: FormWidget, { option }: FormField, part: Component): void {
    const rule = option.scrollToField as { animation?: boolean } | undefined
    if (rule) form.returnTo(part, rule.animation)
  },
}
