import type { Feature } from '../../core/feature.ts'
import { publish } from '../../core/publish.ts'
import './appSwitcher.css'
import { loginLinks } from './loginLinks.ts'
import { logins } from './logins.ts'
import { switcherTab } from './switcherTab.ts'
import { switching } from './switching.ts'

export const feature: Feature = {
  publish() {
    publish(switcherTab)
    publish(logins)
    publish(loginLinks, [], {
      _appChange_determineLoginFromUrl: 'partsOf',
      _appChange_doLoginFromUrl: 'follow',
    })
    publish(switching, ['openPlainApp'])
  },
  tabTypes: {
    changer: {
      bar: (tab) => switcherTab.createChangePanel('changer', tab.label, tab),
      list: (tab) => switcherTab.createChangePanel('changer', tab.label, tab, true),
    },
  },
}
