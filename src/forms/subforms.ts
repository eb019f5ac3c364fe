import { state } from '../core/state.ts'
import { openRecordList } from './records/openRecordList.ts'
import { Button } from '../screen/button.ts'
import { closeKeyboard } from '../screen/fields.ts'
import { helpers } from '../services/helpers.ts'
import { dispatch } from '../shell/dispatch.ts'
import type { FieldType } from './fieldTypes.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { HiddenField } from './hiddenField.ts'
import { openForm } from './openForm.ts'
import type { FormOptions, FormValues, ValidationRules } from './types.ts'

/** One record of a subform. */
type SubformRecord = { item: FormValues }

/** What the `option` of a subform's field says. */
interface SubformOptions {
  /** The tab that it opens: a form tab has one record, any other a list of them. */
  tab_id?: string
  /** In place of the form's own. */
  autosave?: boolean | string
  submitValidation?: ValidationRules
  /** Opens by itself whenever the form comes on show. */
  autoOpen?: unknown
  /** The form comes back to the button when the subform closes. */
  scrollToField?: { animation?: boolean }
}

/** Forms and record lists inside a form. Their records are the value of a field of that form. */
export const subforms = {
  /** What totals call the records of a subform, and the title of their list. */
  keyOf(name: string): string {
    return helpers.lettersAndDigits(name)
  },

  /** Names in Greek or Japanese all leave an empty key, those of other fields, too. */
  recordsOf(form: FormWidget, key: string): readonly SubformRecord[] {
    const fields = form.fields.filter(
      ({ name, definition }) => definition.type === 'subform' && subforms.keyOf(name) === key,
    )
    // Fields of one name have the same records.
    const names = new Set(fields.map(({ name }) => name))
    return [...names].flatMap((name) => listOf(form.getField(name)?.value))
  },

  open(form: FormWidget, field: FormField): void {
    closeKeyboard()
    const { tab_id, autosave = form.autosave } = field.option as SubformOptions
    const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, tab_id)
    const options = {
      tab,
      parent: form,
      autosave: String(autosave) === 'true',
      crumbs: form.crumbs?.path,
    }
    form.openSubform = field
    if (tab?.name === 'form') openSingle(form, field, options)
    else openList(field, options)
  },
}

export const subformFields: Record<string, FieldType> = {
  subform: {
    build(field, form) {
      // Who registers has nothing to keep records in yet.
      if (form.tab?.tab_form_type === 'create_user') return undefined
      const { autoOpen, scrollToField } = field.option as SubformOptions
      const stored = listOf(form.record?.[field.name])
      // Several buttons may lead to one subform.
      const other = form.fields.find(
        ({ name, control }) => name === field.name && control instanceof HiddenField,
      )
      // A copy: what is cancelled must not have changed the record.
      const holder = other?.control ?? new HiddenField({ name: field.name, value: structuredClone(stored) })
      const open = () => {
        subforms.open(form, field)
        if (scrollToField) form.returnTo(button, scrollToField.animation)
      }
      const button = new Button({
        cls: 'subformButton leads-on',
        text: field.label,
        ui: 'plain',
        handler: open,
      })
      if (autoOpen) form.autoOpen = open
      return [holder, button]
    },
    // What depends on it waits for a record.
    read: ({ name, control }) => ({
      [name]: listOf(control?.getValue()).length > 0 ? control?.getValue() : '',
    }),
    // The list of the records works on the value itself.
    write: ({ control }, value) => control?.setValue(listOf(value)),
    reset: (field) => field.write([]),
  },
}

type ChildOptions = Pick<FormOptions, 'tab' | 'autosave' | 'crumbs'> & { parent: FormWidget }

function openSingle(form: FormWidget, field: FormField, options: ChildOptions): void {
  const { item } = listOf(field.value)[0] ?? {}
  const { submitValidation } = field.option as SubformOptions
  openForm(field.label, {
    ...options,
    submitType: 'return',
    data: item && Object.keys(item).length > 0 ? item : false,
    submitValidation,
    bgColour: form.options.bgColour ?? (form.parent ? undefined : form.tab?.bg),
  })
}

/** The list works on the records themselves. */
function openList(field: FormField, options: ChildOptions): void {
  const data = listOf(field.control?.getValue())
  const list = openRecordList(subforms.keyOf(field.name) || field.name, { ...options, dataObject: { data } })
  list.page?.on('hide', () => field.changedByUser(), { single: true })
}

function listOf(value: unknown): SubformRecord[] {
  return Array.isArray(value) ? (value as SubformRecord[]) : []
}
