import { own } from '../core/own.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Breadcrumb, openForm, type FormParent, type FormValues } from '../forms/index.ts'
import { List, Panel } from '../screen/index.ts'
import { helpers } from '../services/helpers.ts'
import { dispatch } from '../shell/dispatch.ts'
import { closePage } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { rowFrom } from './rowTemplate.ts'
import { givenRecords, itemOf, storedRecords, type RecordSource } from './sources.ts'
import type { ListSelectionEntry, RecordListOptions, Row, RowTap } from './types.ts'

/**
 * A list of records: of a local data store, of a service, or given ones. A tap opens a record in its form, or does what the
 * maker of the list says.
 *
 * `openRecordList` shows one as a page. Others are put where their maker wants them:
 *
 *     const list = new recordLists.ViewDataWidget('Apps', { editMode: 'list', dataObject: { data: apps }, row, listeners })
 *     panel.add(list.panel)
 */
export class ViewDataWidget implements FormParent {
  readonly title: string
  readonly options: RecordListOptions
  readonly tab: Tab | undefined
  /** Its id in `widgets`. */
  readonly widgetID: string
  /** Holds the list. It has no title bar of its own. */
  readonly panel: Panel
  readonly listPanel: List<Row>
  readonly crumbs: Breadcrumb | undefined
  /** The picked rows, in the order in which they were picked. A change makes a new list. */
  selection: readonly ListSelectionEntry[] = []
  /** The page that it was opened in. */
  page: Panel | undefined
  private source: RecordSource
  /** The position of the record that is open in its form; undefined while none is, or a new one. */
  private editing: number | undefined

  constructor(title: string, options: RecordListOptions = {}) {
    this.title = title
    this.options = options
    this.tab = options.tab ?? dispatch.findTab(state.json_TabInfo?.tabs, 'viewdata', title)
    this.widgetID = `${title}viewdata`
    this.source = sourceOf(title, options, this.tab)
    const path = options.crumbs ?? this.tab?.crumbs === 'true'
    if (path) this.crumbs = new Breadcrumb(title, this, Array.isArray(path) ? path : [])
    this.listPanel = this.createList()
    this.panel = new Panel({
      title,
      cls: `viewdata_panel page ${options.cls ?? ''}`,
      scroll: true,
      dockedItems: this.crumbs?.shouldDraw() ? [this.crumbs.bar] : [],
      items: [this.listPanel],
    })
    this.listPanel.store.load(this.source.rows())
    dispatch.recycleWidget(this.widgetID, this)
  }

  /** Shows the records as they are now, or others. */
  reload(rows?: Row[]): void {
    if (this.options.allowReload === false) return
    if (rows) this.source = givenRecords(rows)
    this.listPanel.store.load(this.source.rows())
  }

  /** Opens a record in the form of the list's tab. */
  editItem(position: number | 'new'): void {
    this.editing = position === 'new' ? undefined : position
    openForm(this.title, {
      submitType: 'return',
      parent: this.widgetID,
      tab: this.tab,
      crumbs: this.crumbs?.path,
    })
  }

  getFormData(offset = 0): FormValues | false {
    const rows = this.source.rows()
    const position = this.editing ?? rows.length
    return itemOf(rows[position + offset])
  }

  saveFormData(data: FormValues, isTyping = false): boolean {
    try {
      this.editing = this.source.save(data, this.editing)
      return true
    } catch (error) {
      console.warn('A record could not be stored', error)
      if (isTyping) return false
      alerts.alert(
        'Not Saved',
        'There is no room left on this device. Please delete what you no longer need and try again.',
      )
      return false
    }
  }

  deleteItem(): void {
    if (this.editing !== undefined) this.source.remove(this.editing)
  }

  cancelEditing(): void {
    this.editing = undefined
  }

  /** Picks a row, or unpicks it. */
  toggle(entry: ListSelectionEntry): void {
    const others = this.selection.filter(({ index }) => index !== entry.index)
    this.selection = others.length < this.selection.length ? others : [...others, entry]
  }

  close(): void {
    if (this.page && !this.page.destroyed) closePage(this.page)
    else this.panel.hide()
  }

  /** A tap on an earlier step of the path. */
  closeFromCrumb(): void {
    this.close()
  }

  /** The list has been closed, whoever did it. */
  leave(): void {
    const parent = own(state.widgets, this.options.parent ?? '')
    setTimeout(() => parent?.reload?.(), 500)
  }

  private createList(): List<Row> {
    const { dataObject, emptyText = "Tap the '+' button to add a new item ^", row } = this.options
    const template = this.options.template ?? String(this.tab?.template ?? '{item:htmlEncode}')
    const list = new List<Row>({
      cls: 'oddevenlist odd_even_row_styling',
      row: row ?? ((record) => rowFrom(template, record)),
      groupBy: dataObject?.dataGrouping,
      emptyText,
    })
    const tap = this.tapFunction()
    list.on('itemtap', (_: List<Row>, position: number, element: HTMLElement, event: Event) => {
      setTimeout(() => list.deselect(position), 500)
      tap?.(list, position, element, event, this)
    })
    return list
  }

  /** What the maker of the list says goes before what the mode does. */
  private tapFunction(): RowTap | undefined {
    const { editMode = 'form', listeners = [] } = this.options
    const given = listeners.findLast(({ event }) => event === 'itemtap')?.fn
    return given ?? (editMode === 'form' ? (_, position) => this.editItem(position) : undefined)
  }
}

function sourceOf(title: string, { dataObject }: RecordListOptions, tab: Tab | undefined): RecordSource {
  if (dataObject?.data) return givenRecords(dataObject.data)
  const name = dataObject?.dataStore_name ?? tab?.dataStore_name
  return storedRecords(String(name || helpers.str_truncate(title)))
}
