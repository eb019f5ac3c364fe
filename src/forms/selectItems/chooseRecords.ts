import { jsonOf } from '../../core/request.ts'
import { openRecordList } from '../records/openRecordList.ts'
import type { Row } from '../records/types.ts'
import type { ViewDataWidget } from '../records/recordList.ts'
import { alerts } from '../../ui/alerts.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { openForm } from '../openForm.ts'
import { replies } from '../replies.ts'
import { typedValues } from '../typedValues.ts'
import type { FormValues, ValidationRules } from '../types.ts'
import type { ApiDescriptor } from '../valueTypes.ts'
import { isUsedUp, type ChargeBasis } from './chargeBasis.ts'
import { ChosenRecords } from './chosenRecords.ts'
import { displayTemplates, type DisplayTemplateItem } from './displayTemplates.ts'

/** The service whose records can be picked, and how they are shown. */
export interface RecordsApi extends ApiDescriptor {
  listTitle?: string
  /** The template of a row. */
  listView?: string
  /** What the form of one record shows. */
  detailView?: DisplayTemplateItem[]
  /** 1 or true: one record at a time; any other value but 0: several, and the rows have buttons for it. */
  selectable?: boolean | number | string
  infobutton?: boolean | number | string
  /** What picking is called: "Book". */
  selectActionTitle?: string
}

/** Lets the user pick records of a service, and say more about each of them. */
export const recordChooser = {
  /** Asks the service, and lists what it has. */
  async open(form: FormWidget, field: FormField): Promise<void> {
    const api = apiOf(field)
    const values = typedValues.resolveAll(form, api.params) || {}
    const reply = await waitingRequest(api.url, { form: values }, `Loading ${api.listTitle ?? ''}`)
    if (!form.panel.isVisible()) return
    if (reply.ended !== 'answer') {
      alerts.alertConnectionError(152)
      return
    }
    const answer = jsonOf(reply)
    const isNothing = Array.isArray(answer) && answer.length === 0
    const rows = isNothing ? answer : replies.read(form, answer, api)
    if (rows === 'error') return
    if (!Array.isArray(rows)) alerts.alertApiError(112)
    else if (rows.length > 0) recordChooser.showList(form, field, rows as Row[])
    else alerts.alert('No results.', 'There are currently no results available.')
  },

  showList(form: FormWidget, field: FormField, data: Row[]): void {
    const api = apiOf(field)
    openRecordList(api.listTitle ?? '', {
      tab: form.tab,
      autosave: false,
      allowReload: false,
      crumbs: false,
      parent: form,
      template: api.listView ?? '',
      emptyText: 'No items',
      dataObject: { data },
      editMode: 'list',
      selectable: api.selectable,
      infobutton: api.infobutton,
      presetSelectedItems: chosenIn(field)?.entriesAmong(data),
      listeners: [
        {
          event: 'itemtap',
          fn(rows, position, _row, _event, list) {
            const record = rows.store.getAt(position)
            if (record) recordChooser.showDetails(form, field, list, record)
          },
        },
      ],
      toolbarRightButton: {
        title: isOn(api.selectable) ? actionOf(api) : 'Done',
        fn: (list) => recordChooser.commit(form, field, list),
      },
    })
  },

  /** The form of one record. Its buttons pick the record, change what was said about it, or drop it. */
  showDetails(form: FormWidget, field: FormField, list: ViewDataWidget, record: Row): void {
    const api = apiOf(field)
    const isChosen = list.selection.some(({ data }) => data === record)
    const endTitle = isChosen ? 'Remove' : actionOf(api)
    const endButton = { type: 'submitButton', data: { value: endTitle }, cls: isChosen ? 'removeButton' : '' }
    const act = (action: Action) => (values: FormValues, details: FormWidget) => {
      if (details.hasLeft) return
      details.close()
      recordChooser.toggle(form, field, { list, record, values, action })
    }
    const actIfValid = (action: Action) => (values: FormValues, details: FormWidget) => {
      if (action !== 'remove' && isSoldOut(form, field, record)) {
        alerts.alertSorry('There is nothing left to choose.')
      } else if (details.isValid()) act(action)(values, details)
    }
    const change = isOn(api.selectable) ? 'remove' : 'save'
    openForm(field.label, {
      fields: displayTemplates.resolve(form, [...(api.detailView ?? []), endButton], record),
      // Not a tab that happens to be called like the field.
      tab: {
        name: 'form',
        label: field.label,
        tab_id: form.tab?.tab_id ?? '',
        tab_parent_id: '0',
        bg: form.tab?.bg ?? '',
      },
      parent: list,
      data: (record.selectedValues as FormValues | undefined) ?? false,
      autosave: false,
      submitType: 'return',
      duplicate: 'DetailView',
      bgColour: form.options.bgColour,
      submitValidation: field.option.submitValidation as ValidationRules | undefined,
      saveButton: isChosen ? { remove: 'Remove', save: 'Save' }[change] : actionOf(api),
      saveButtonFn: actIfValid(isChosen ? change : 'book'),
      submitFn: isChosen ? act('remove') : actIfValid('book'),
    })
  },

  /** What was done in the form of a record. Unless more records may follow, the list closes. */
  toggle(form: FormWidget, field: FormField, { list, record, values, action }: Choice): void {
    if (action !== 'book') list.toggle(list.entryOf(record))
    if (action === 'remove') delete record.selectedValues
    else {
      record.selectedValues = values
      list.toggle(list.entryOf(record))
    }
    const isSingle = Number(apiOf(field).selectable) === 1
    if (action !== 'book' || isSingle || Object.keys(values).length === 0)
      recordChooser.commit(form, field, list)
  },

  /** The form takes over the picked records. */
  commit(form: FormWidget, field: FormField, list: ViewDataWidget): void {
    // Entries that an earlier list has left would open their records there.
    chosenIn(field)?.choose(
      list.selection.map(({ data }) => list.entryOf(data)),
      list.rows,
    )
    field.changedByUser()
    list.close()
    form.reload()
  },
}

type Action = 'book' | 'remove' | 'save'

interface Choice {
  list: ViewDataWidget
  record: Row
  /** What the user has said about the record. */
  values: FormValues
  action: Action
}

/** The record says that nothing is left, or its charge leaves only 0 to choose. */
function isSoldOut(form: FormWidget, field: FormField, record: unknown): boolean {
  const charges = apiOf(field).detailView?.filter(({ type = '' }) => /chargeBasis$/i.test(type)) ?? []
  if (charges.some(({ data }) => isUsedUp(data?.value as ChargeBasis, record))) return true
  const fields = Object.values(displayTemplates.resolve(form, charges, record))
  return fields.some(({ child }) => Number(child?.at(-1)?.name) <= 0)
}

function apiOf({ option }: FormField): RecordsApi {
  return option.api as RecordsApi
}

function chosenIn({ control }: FormField): ChosenRecords | undefined {
  return control instanceof ChosenRecords ? control : undefined
}

function isOn(selectable: RecordsApi['selectable']): boolean {
  return Boolean(selectable) && selectable !== '0'
}

function actionOf({ selectActionTitle }: RecordsApi): string {
  return selectActionTitle || 'Select'
}
