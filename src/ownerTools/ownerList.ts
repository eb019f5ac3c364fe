import { local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import type { Tab } from '../core/types.ts'
import { recordLists, type RecordListOptions, type Row } from '../forms/index.ts'
import type { Panel } from '../screen/index.ts'
import { closeKeyboard } from '../screen/fields.ts'
import { dispatch } from '../shell/dispatch.ts'

export interface OwnerTabOptions {
  /** The card of a tab on the bar; otherwise a page. */
  isMainTab?: boolean
}

interface OwnerListOptions extends Pick<
  RecordListOptions,
  'row' | 'emptyText' | 'search' | 'apiProcessEach' | 'cls'
> {
  /** The endpoint that has the records of the owner's app. */
  service: string
  params?: Record<string, string>
  onTap: (row: Row, redraw: () => void) => void
}

/** A tab that lists what belongs to the owner's app. The title is that of the page. */
export function ownerList(title: string, tab: Tab, isMainTab: boolean, options: OwnerListOptions): Panel {
  const { service, params, onTap, ...rest } = options
  const list: RecordListOptions = {
    ...rest,
    tab,
    isMainTab,
    editMode: 'api',
    api: { url: settings.serviceURL + service, params: { ...params, appcode: administeredApp() } },
    paging: true,
    listeners: [
      {
        event: 'itemtap',
        fn({ store }, position) {
          closeKeyboard()
          const row = store.getAt(position)
          if (row) onTap(row, () => store.update(row))
        },
      },
    ],
  }
  const panel = isMainTab
    ? recordLists.createViewDataPanel(tab.label, list)
    : recordLists.showMoreViewDataPanel(title, list)
  return dispatch.recycleWidget(`${tab.label}widgetType`, { panel }).panel
}

/** The app that the owner looks after; the one that is played holds only the tools for it. */
export function administeredApp(): string {
  return local.getItem('admin_appcode') ?? ''
}
