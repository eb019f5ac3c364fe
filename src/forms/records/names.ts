import { publish } from '../../core/publish.ts'
import { addMethods, addOlderNames, moveMethods } from '../../core/publishedMethods.ts'
import type { Panel } from '../../screen/index.ts'
import type { TabScreenOptions } from '../../shell/tabScreen.ts'
import { fetchScreen } from '../../ui/fetchScreen.ts'
import { AH_Action } from './actionRecords.ts'
import { dataSummaries } from './dataSummary.ts'
import { recordLists } from './openRecordList.ts'
import { ViewDataWidget } from './recordList.ts'
import { selections } from './selections.ts'

const contacts = {
  /** The page that sends a text message to the phone's contacts. Its code comes when it is called for. */
  async createContactsWidgetTab(title: string, options?: TabScreenOptions): Promise<Panel | undefined> {
    const screen = await fetchScreen(import('./contacts.ts'))
    return screen?.openContacts(title, options)
  },
}

/** What patches find of record lists on the page. */
export function publishNames(): void {
  publish(recordLists)
  publish(dataSummaries)
  publish(contacts)
  publish({ AH_Action })

  moveMethods(dataSummaries.DataSummaryWidget, { _data_viewdata: 'sectionOf' })
  addOlderNames(ViewDataWidget, {
    _index: 'index',
    _selectedItems: 'selection',
    _getAPIdata: 'fetchRows',
    _updateAndHide: 'close',
    _update: 'leave',
    bcClose: 'closeFromCrumb',
  })
  addMethods(ViewDataWidget, selections, {
    _toggleSelectedItem: 'toggle',
    confirmSingleSelectionChangeFn: 'confirmChange',
  })
}
