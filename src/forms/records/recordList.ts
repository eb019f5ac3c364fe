import { inGroups } from '../../core/inGroups.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import { Breadcrumb } from '../breadcrumb.ts'
import { openForm } from '../openForm.ts'
import { parentOf, type FormWidget } from '../form.ts'
import type { FormParent, FormValues } from '../types.ts'
import { Button, Component, List, Panel, type Item } from '../../screen/index.ts'
import { colours } from '../../shell/appearance/colours.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { lock } from '../../shell/lock.ts'
import { closePage, pageBackground } from '../../shell/page.ts'
import { alerts } from '../../ui/alerts.ts'
import { localTime } from '../../ui/localTime.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { stateView, stateWord } from '../../ui/stateView.ts'
import { noRoom } from '../../ui/storeOrTell.ts'
import { Pager } from './pager.ts'
import { drawRow, htmlOf, rowClass } from './rowLayout.ts'
import { Search } from './search.ts'
import { selections } from './selections.ts'
import { ServiceRecords } from './serviceRecords.ts'
import { apiOf, givenRecords, itemOf, sourceOf, type RecordSource } from './sources.ts'
import { taps } from './taps.ts'
import type { ListSelectionEntry, RecordListOptions, Row, RowTap } from './types.ts'

/** How long what has closed is still on its way. */
const leavingTime = 500
/** The most rows of a paged list that come back after a search. */
const afterSearch = { typed: 50, cancelled: 10 }

const lists = new WeakMap<Component, ViewDataWidget>()

/** The list whose panel this is. Several may have one title, and so one id in `widgets`. */
export function listOn(panel: Component | undefined): ViewDataWidget | undefined {
  return panel && lists.get(panel)
}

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
  /** The form that owns the rows. */
  readonly parent: FormParent | undefined
  readonly editMode: NonNullable<RecordListOptions['editMode']>
  readonly template: string
  /** Its id in `widgets`. */
  readonly widgetID: string
  /** Holds the list. It has no title bar of its own. */
  readonly panel: Panel
  readonly listPanel: List<Row>
  readonly crumbs: Breadcrumb | undefined
  /** The button below the list. Its text may change while rows are picked. */
  readonly doneButton: Button | undefined
  /** All rows, also those that are not on show. They come when somebody looks at the list. */
  rows: readonly Row[] = []
  /** The picked rows, in the order in which they were picked. A change makes a new list. */
  selection: readonly ListSelectionEntry[] = []
  /** What a tap on a row does. */
  itemTapFunction: RowTap | undefined
  /** The position of the record that is open in its form, "new", or false while none is. */
  index: number | 'new' | false = false
  /** The page that it was opened in. */
  page: Panel | undefined
  private source: RecordSource
  private readonly pager: Pager
  private readonly search: Search | undefined
  /** The form of the record that was opened last. */
  private form: FormWidget | undefined

  constructor(title: string, options: RecordListOptions = {}) {
    this.title = title
    this.options = options
    this.parent = parentOf(options)
    this.tab = options.tab || dispatch.findTab(state.json_TabInfo?.tabs, 'viewdata', title)
    const api = apiOf(this.tab)
    this.editMode = api ? 'api' : (options.editMode ?? 'form')
    this.template = options.template ?? String(this.tab?.template ?? '{item:htmlEncode}')
    this.widgetID = `${title}viewdata${options.duplicate ?? ''}`
    this.source = sourceOf(title, { ...options, api: api ?? options.api }, this.tab)
    const path = options.crumbs ?? this.tab?.crumbs === 'true'
    if (path) this.crumbs = new Breadcrumb(title, this, Array.isArray(path) ? path : [])
    if (options.search) {
      this.search = new Search(options.search, this.tab?.tab_id ?? 0, (isCancelled) =>
        this.searched(isCancelled),
      )
    }
    if (options.doneButton) this.doneButton = this.createDoneButton()
    this.listPanel = this.createList()
    this.itemTapFunction = taps.bind(this)
    this.panel = new Panel({
      title,
      cls: `viewdata_panel page ${options.cls ?? ''}`,
      scroll: options.listPanelScroll !== false,
      style: backgroundOf(this.tab),
      dockedItems: this.bars(),
      items: [this.listPanel],
    })
    this.pager = new Pager(this.listPanel, this.panel, options.paging)
    this.panel.on('render', () => void this.load())
    lists.set(this.panel, this)
    dispatch.recycleWidget(this.widgetID, this)
  }

  /** Shows the records as they are now, or others. */
  reload(rows?: Row[]): void {
    if (this.options.allowReload === false) return
    if (rows) this.source = givenRecords(rows)
    if (this.panel.rendered) void this.load()
  }

  /** The rows of a service; false when they could not be had. Those that have come already are asked for only if forced. */
  async fetchRows(isForced = false): Promise<readonly Row[] | false> {
    return this.source instanceof ServiceRecords && this.source.fetch(isForced)
  }

  /** Opens a record in the form of the list's tab. */
  editItem(position: number | 'new'): void {
    this.index = position
    this.form = openForm(this.title, {
      submitType: 'return',
      parent: this,
      tab: this.formTab(),
      crumbs: this.crumbs?.path,
    })
  }

  getFormData(offset = 0): FormValues | false {
    if (this.index === false) return false
    const rows = this.source.rows()
    const position = this.index === 'new' ? rows.length : this.index
    return itemOf(rows[position + offset])
  }

  saveFormData(data: FormValues, isTyping = false): boolean {
    try {
      this.index = this.source.save(data, typeof this.index === 'number' ? this.index : undefined)
    } catch (error) {
      console.warn('A record could not be stored', error)
      if (!isTyping) this.tellNotSaved()
      return false
    }
    return this.saveParent(isTyping)
  }

  deleteItem(): void {
    if (typeof this.index === 'number') this.remove(this.index)
    this.index = false
  }

  remove(position: number): void {
    this.source.remove(position)
    this.saveParent()
    // The next tap must not meet the rows at their old positions.
    this.reload()
  }

  cancelEditing(): void {
    this.index = false
    if (this.source instanceof ServiceRecords) this.source.forget()
  }

  /**
   * Another window has added, changed or deleted records of a data store: the open one is known by its position. Its form
   * closes when that is -1, or it would put back what it shows.
   */
  follow(store: string, placeOf: (position: number) => number): void {
    if (this.source.store !== store) return
    if (typeof this.index === 'number') this.index = placeOf(this.index)
    if (this.index === -1) this.form?.close()
    this.reload()
  }

  /** Somebody has logged in or out: a service may have other records for them. */
  followUser(): void {
    if (!(this.source instanceof ServiceRecords)) return
    this.pager.show([])
    if (this.panel.isVisible()) this.reload()
  }

  /** Picks a row, or unpicks it. */
  toggle(entry: ListSelectionEntry): void {
    selections.toggle(this, entry)
  }

  /** A row as the selection keeps it. */
  entryOf(row: Row): ListSelectionEntry {
    const index = this.rows.indexOf(row)
    const entry = { index, data: row, fn: () => this.tapRow(index) }
    return selections.kindOf(this.options).hasDetails ? { ...entry, html: htmlOf(this, row) } : entry
  }

  /** Does what a tap on a row does, but picks nothing. */
  tapRow(index: number, event?: Event): void {
    const row = this.rows[index]
    const position = row ? this.pager.reach(row) : -1
    if (position < 0) return
    this.itemTapFunction?.(this.listPanel, position, this.listPanel.getRow(position), event, this)
  }

  close(): void {
    if (this.page && !this.page.destroyed) closePage(this.page)
    else this.panel.hide()
  }

  /** A tap on an earlier step of the path. False: the list has to stay, and so has all below it. */
  closeFromCrumb(): boolean {
    if (!this.saveParent()) return false
    this.close()
    this.parent?.reload?.()
    return true
  }

  /** The list has been closed, whoever did it. */
  leave(): void {
    this.parent?.cancelEditing?.()
    setTimeout(() => this.parent?.reload?.(), leavingTime)
  }

  /** The form stays open. Where nothing can be stored at all, the user still needs a way out. */
  private tellNotSaved(): void {
    const { MessageBox } = alerts
    const isOpen = this.form?.page?.shown
    new MessageBox({
      title: 'Not Saved',
      message: noRoom,
      buttons: [...(isOpen ? [{ text: 'Discard', itemId: 'discard' }] : []), MessageBox.B_OK],
      callback: (answer) => {
        if (answer === 'discard') this.form?.close()
      },
    })
  }

  private saveParent(isTyping = false): boolean {
    const isWanted = this.options.autosave ?? this.tab?.as === 'true'
    return !isWanted || this.parent?.save?.(isTyping) !== false
  }

  /** A subform's records have the form of the tab that is called like it: of several or none, that of the tab it names. */
  private formTab(): Tab | undefined {
    if (!this.options.parent || this.tab?.label === this.title) return this.tab
    return dispatch.findTab(state.json_TabInfo?.tabs, 'viewdata', this.title) ?? this.tab
  }

  private async load(): Promise<void> {
    const { source } = this
    if (source instanceof ServiceRecords) {
      // The rows come with the login that the tab asks for.
      if (this.tab && lock.lacksOwnLogin(this.tab)) return
      const rows = await source.fetch()
      if (this.panel.destroyed) return
      const retry = () => void this.load()
      this.listPanel.setEmptyText(rows ? this.emptyText() : stateView('failed', { retry }))
      // Stands above the list while it is pulled.
      const time = `Last updated: ${localTime.getTime(source.fetchedAt, 'LT')}`
      this.listPanel.setStyle({ '--updated': JSON.stringify(time) })
    }
    this.rows = [...this.source.rows()]
    selections.restore(this)
    this.pager.refresh(this.wanted())
  }

  /** All rows, or those that a search finds, as they stand in the list. */
  private wanted(): readonly Row[] {
    const rows = this.search?.find(this.rows) ?? this.rows
    const { dataGrouping } = this.options.dataObject ?? {}
    return dataGrouping ? inGroups(rows, dataGrouping) : rows
  }

  /** The user has searched for other words, or for none any more. */
  private searched(isCancelled: boolean): void {
    if (this.search?.isActive) {
      this.listPanel.setEmptyText(stateView('empty', { text: stateWord('no results') }))
      this.pager.show(this.wanted())
      this.panel.scrollToTop()
      return
    }
    const most = isCancelled ? afterSearch.cancelled : afterSearch.typed
    this.listPanel.setEmptyText(this.emptyText())
    this.pager.show(this.wanted(), Math.min(this.pager.reached, most))
  }

  private createList(): List<Row> {
    const { dataObject, listcfg, listPanelWidth } = this.options
    return new List<Row>({
      cls: 'oddevenlist',
      width: listPanelWidth,
      row: (row) => drawRow(this, row),
      rowCls: (row) => rowClass(this, row),
      groupBy: dataObject?.dataGrouping,
      // Nobody knows yet whether a service has rows.
      emptyText: this.source instanceof ServiceRecords ? undefined : this.emptyText(),
      onPull: this.editMode === 'api' ? (done) => void this.pulled(done) : undefined,
      ...listcfg,
    })
  }

  /** A pull at the top of the list: it is drawn anew when the control above it has gone. */
  private async pulled(done: () => void): Promise<void> {
    const rows = await this.fetchRows(true)
    done()
    if (rows) setTimeout(() => this.reload(), leavingTime)
  }

  private emptyText() {
    const { emptyText } = this.options
    if (typeof emptyText === 'string') return ownerHtml(emptyText)
    if (emptyText) return emptyText
    return this.editMode === 'form' ? "Tap the '+' button to add a new item ^" : stateView('empty')
  }

  private createDoneButton(): Button {
    const { doneText: text = 'Done' } = this.options
    return new Button({
      cls: 'button-borderless doneButton',
      ui: 'plain',
      text,
      handler: () => this.close(),
    })
  }

  private bars(): Item[] {
    const { headerTitle } = this.options
    const bars: Item[] = []
    if (this.search) bars.push(this.search.bar)
    if (headerTitle) bars.push(new Component({ dock: 'top', cls: 'multiselectHeader', content: headerTitle }))
    if (this.crumbs?.shouldDraw()) bars.push(this.crumbs.bar)
    if (this.doneButton) {
      bars.push(new Panel({ dock: 'bottom', cls: 'button doneButtonToolbar', items: [this.doneButton] }))
    }
    return bars
  }
}

/** The tab's own colour or picture; else a light grey, which would not suit a dark app. */
function backgroundOf(tab: Tab | undefined): string {
  const { page_colour = '' } = state.json_AppearanceInfo ?? {}
  const bg = tab?.bg || colours.contrastColour(page_colour, 0.5, page_colour, '#f7f7f7')
  return `${pageBackground({ ...tab, bg }, 'cover')}; background-position: 50%`
}
