import type { Feature } from '../core/feature.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { position } from '../services/position.ts'
import { directoryData, isListAwaited, prefetchSingleList } from './directoryData.ts'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,

  prefetch(tabs) {
    for (const tab of tabs) {
      const lists = listsOf(tab)
      const first = lists[0]?.id
      if (tab.name === 'directory') {
        const featured = tab.directory_featured_categoryId as string | undefined
        if (featured) void directoryData.getDirectoryData(featured)
      } else if (first === undefined) continue
      else if (tab.name === 'directoryHead') void directoryData.getDirectoryHeadDirectoryData(first)
      else if (lists.length === 1) prefetchOnlyList(tab, String(first))
    }
  },

  missing() {
    const lists = Object.values(state.directoryListIdHasOneItem || {})
    return lists.some(isListAwaited) ? 'loading directory' : undefined
  },
}

/** The directory records that a tab shows. */
function listsOf(tab: Tab): { id?: string | number }[] {
  return Array.isArray(tab.tab_blob) ? (tab.tab_blob as { id?: string | number }[]) : []
}

function prefetchOnlyList(tab: Tab, listId: string): void {
  if (!local.getItem('lat')) {
    position.getLocation()
    return
  }
  state.directoryListIdHasOneItem ||= {}
  state.directoryListIdHasOneItem[tab.tab_id] = listId
  prefetchSingleList(listId)
}
