import type { Feature } from '../../core/feature.ts'
import { publish } from '../../core/publish.ts'
import { directorySearch } from './directorySearch.ts'

/** Apart from the rest of the directory, for it alone brings forms along. */
export const feature: Feature = {
  publish: () => publish(directorySearch),
  tabTypes: {
    directorySearch: {
      bar: (tab) => directorySearch.CreateDirectoryPanelSearch(tab.label, true, tab.tab_id),
      list: (tab) => directorySearch.CreateDirectoryPanelSearch(tab.label, false, tab.tab_id),
    },
  },
}
