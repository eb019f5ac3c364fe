import type { Feature } from '../core/feature.ts'
import { own } from '../core/own.ts'
import { publish } from '../core/publish.ts'
import { addOlderNames } from '../core/publishedMethods.ts'
import { state } from '../core/state.ts'
import { buttonsOf, recordLists } from './openRecordList.ts'
import { ViewDataWidget } from './recordList.ts'

export const feature: Feature = {
  publish() {
    publish(recordLists)
    addOlderNames(ViewDataWidget, {
      _selectedItems: 'selection',
      _toggleSelectedItem: 'toggle',
      _updateAndHide: 'close',
      bcClose: 'closeFromCrumb',
    })
  },
  tabTypes: {
    viewdata: {
      bar: (tab) => recordLists.createViewDataPanel(tab.label, { tab, isMainTab: true }),
      list: (tab) => recordLists.showMoreViewDataPanel(tab.label, { tab }),
      buttons(tab, card) {
        const list = card && own(state.widgets, `${tab?.label}viewdata`)
        return list instanceof ViewDataWidget ? buttonsOf(list) : undefined
      },
    },
  },
}
