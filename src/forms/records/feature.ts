import { dataStores } from '../../core/dataStores.ts'
import type { Feature } from '../../core/feature.ts'
import { state } from '../../core/state.ts'
import { allPanels } from '../../screen/index.ts'
import { dataSummaries } from './dataSummary.ts'
import { publishNames } from './names.ts'
import { recordLists, titleBarOf } from './openRecordList.ts'
import { listOn } from './recordList.ts'
import { storeOf } from './sources.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    viewdata: {
      bar: (tab) => recordLists.createViewDataPanel(tab.label, { tab, isMainTab: true }),
      list: (tab) => recordLists.showMoreViewDataPanel(tab.label, { tab }),
      buttons(_tab, card) {
        const list = listOn(card)
        return list && titleBarOf(list).buttons
      },
    },
    datasummary: {
      bar: (tab) => dataSummaries.createDataSummaryTab(tab.label, { tab, isMainTab: true }),
      list: (tab) => dataSummaries.createDataSummaryTab(tab.label, { tab, show: true }),
    },
  },
  restore() {
    // All windows of the browser have the same records.
    dataStores.followOtherWindows((name, placeOf) => {
      for (const panel of allPanels()) listOn(panel)?.follow(name, placeOf)
    })
    // The owner may rename a list before its user looks at it again.
    for (const tab of state.json_Tab_buf?.tabs ?? []) if (tab.name === 'viewdata') storeOf(tab, tab.label)
  },
  /** A logout leads elsewhere first. */
  onUserChange: () =>
    void setTimeout(() => {
      for (const panel of allPanels()) listOn(panel)?.followUser()
    }),
  /** Other screens may have changed the records since. */
  onTabSwitch: (to) => listOn(to)?.reload(),
}
