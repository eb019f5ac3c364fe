/**
 * Forms and record lists for other features. A form of the builder or of your own, as a page:
 *
 *     const form = openForm('Delivery address', { fields, data: address, submitFn: (values) => check(values) })
 *     if (form.isValid()) send(form.getData())
 *     form.close()
 *
 * Inside a panel of yours:
 *
 *     const form = new forms.FormWidget('Reviews', { fields, submitFn })
 *     panel.add(form.panel)
 *     form.getField('days')?.setHidden(true)
 *
 * A record list as a page, whose picked rows are read when it closes:
 *
 *     const list = openRecordList('Extras', { editMode: 'list', dataObject: { data: extras }, row, multiSelect: true })
 *     list.page?.on('hide', () => use(list.selection))
 *     list.close()
 *
 * Inside a panel of yours, with other rows later:
 *
 *     const list = new recordLists.ViewDataWidget('Events', { editMode: 'list', dataObject: { data: [] }, row, listeners })
 *     panel.add(list.panel)
 *     list.reload(events)
 */
import './forms.css'

export type { FormWidget } from './form.ts'
export type { FormField } from './formField.ts'
export { forms, openForm } from './openForm.ts'
export { openRecordList, recordLists } from './records/openRecordList.ts'
export type { ViewDataWidget } from './records/recordList.ts'
export type { ListSelectionEntry, RecordListOptions, Row } from './records/types.ts'
export type { FieldDefinition, FieldMap, FormOptions, FormValues } from './types.ts'
export type { FormReply } from './valueTypes.ts'
