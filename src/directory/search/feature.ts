import type { Feature } from '../../core/feature.ts'
import { publish } from '../../core/publish.ts'
import { directorySearch } from './directorySearch.ts'

/** Apart from the rest of the directory, for it alone brings forms along. */
export const feature: Feature = {
  publish: () =>
    publish(directorySearch, [], {
      CreateDirectoryPanelSearch: 'open',
      __directorySearch_submit: 'submit',
    }),
  tabTypes: {
    directorySearch: {
      bar: (tab) => directorySearch.open(tab.label, true, tab.tab_id),
      list: (tab) => directorySearch.open(tab.label, false, tab.tab_id),
    },
  },
}
