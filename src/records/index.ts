/**
 * Record lists for other features. A list as a page, whose picked rows are read when it closes:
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
export { openRecordList, recordLists } from './openRecordList.ts'
export { harmless, rowFrom } from './rowTemplate.ts'
export type { ViewDataWidget } from './recordList.ts'
export type { ListSelectionEntry, RecordListOptions, Row, RowTap } from './types.ts'
