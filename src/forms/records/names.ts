import { publish } from '../../core/publish.ts'
import { addMethods, addOlderNames } from '../../core/publishedMethods.ts'
import { AH_Action } from './actionRecords.ts'
import { dataSummaries } from './dataSummary.ts'
import { recordLists } from './openRecordList.ts'
import { ViewDataWidget } from './recordList.ts'
import { selections } from './selections.ts'

/** What patches find of record lists on the page. */
export function publishNames(): void {
  publish(recordLists)
  publish(dataSummaries)
  publish({ AH_Action })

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
