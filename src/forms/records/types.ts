import type { TemplateResult } from 'lit-html'
import type { Tab } from '../../core/types.ts'
import type { Crumb } from '../breadcrumb.ts'
import type { FormParent } from '../types.ts'
import type { List, ListConfig } from '../../screen/index.ts'
import type { ViewDataWidget } from './recordList.ts'

/** One row: a record of a local data store or of a subform has its values in `item`, a service's record has them itself. */
export type Row = Record<string, unknown>

/** One picked row. */
export interface ListSelectionEntry {
  /** Its position among all rows of the list. */
  index: number
  data: Row
  /** The row as it was drawn, in lists with an info button. */
  html?: string
  /** Opens the row again, as a tap on it does. */
  fn?: () => void
}

/** `position` is that among the rows on show: `list.store.getAt(position)` is the tapped one, also in a searched list. */
export type RowTap = (
  list: List<Row>,
  position: number,
  row: HTMLElement | undefined,
  event: Event | undefined,
  widget: ViewDataWidget,
) => void

/** A service that gives the rows of a list. Of typed values only the tab login's name and password are looked up. */
export interface ListApi {
  url: string
  params?: Record<string, unknown> | undefined
}

/** How a record list is made. The rows come from `api`, else from `dataObject`, else from the data store of its title. */
export interface RecordListOptions {
  /** Its tab; otherwise the first record-list tab of that title. */
  tab?: Tab | undefined
  dataObject?:
    | {
        /** The rows themselves. The list keeps this very array, and saves into it. */
        data?: Row[]
        /** The header under which a row stands. */
        dataGrouping?: (row: Row) => string
        /** The name of a local data store. */
        dataStore_name?: string
      }
    | undefined
  api?: ListApi | undefined
  /** Changes the whole reply, or each of its rows, before they are shown. */
  apiProcess?: ((reply: unknown) => unknown) | undefined
  apiProcessEach?: ((row: Row) => Row) | undefined

  /** What a row shows. Features use this. */
  row?: ((row: Row) => TemplateResult) | undefined
  /** The same as a template text, from the builder. */
  template?: string | undefined
  /** Text, or HTML of the app's owner. */
  emptyText?: string | TemplateResult | undefined

  /**
   * What a tap does. "form": the record opens in its form; "list" and "api": only what `listeners` say; "valuePicker": it
   * calls `callback`, and a swipe deletes the record from its data store.
   */
  editMode?: 'form' | 'list' | 'api' | 'valuePicker' | undefined
  /** Replace what the mode does at the same event. */
  listeners?: { event: string; fn: RowTap }[] | undefined
  callback?: ((position: number, row: HTMLElement, event: Event) => void) | undefined

  /** Rows show whether they are picked; true or 1: only one row at a time, unless `multiSelect` is set. */
  selectable?: boolean | number | string | undefined
  /** Each tap on a row picks it, or unpicks it. */
  multiSelect?: boolean | undefined
  /** The most rows that may be picked; 0 for any number. */
  maxSelectable?: number | string | false | undefined
  presetSelectedItems?: readonly ListSelectionEntry[] | undefined
  /** A tap on a row opens its details. In a selectable list, only a tap on its button picks it. */
  infobutton?: boolean | number | string | undefined

  /** Shows the rows page by page. */
  paging?: boolean | undefined
  /** The name of the value that the search bar searches, or the path to it. */
  search?: string | false | undefined
  /** False keeps the rows as they are. */
  allowReload?: boolean | undefined

  /** Ends its id in `widgets`, where another list of the same title must stay. */
  duplicate?: string | undefined
  /** The form that owns the rows, or the id of that in `widgets`. */
  parent?: FormParent | string | undefined
  /** The owning form saves after each change. */
  autosave?: boolean | undefined
  crumbs?: readonly Crumb[] | boolean | undefined

  /** The card of a tab on the bar. */
  isMainTab?: boolean | undefined
  cls?: string | undefined
  /** Settings of the list control itself. */
  listcfg?: Partial<ListConfig<Row>> | undefined
  listPanelWidth?: number | string | undefined
  /** False: the panel around the list scrolls. */
  listPanelScroll?: boolean | undefined
  /** A line above the rows. */
  headerTitle?: string | undefined
  /** A text button at the right of the title bar; the way back is called "Cancel" then. */
  toolbarRightButton?: { title: string; fn: (widget: ViewDataWidget) => void } | undefined
  /** A button below the list that closes it. */
  doneButton?: boolean | undefined
  doneText?: string | undefined
}
