import type { Feature } from '../core/feature.ts'
import { local } from '../core/local.ts'
import type { Tab } from '../core/types.ts'
import { position } from '../services/position.ts'
import { directoryData, isListAwaited, prefetchSingleList } from './directoryData.ts'
import { entriesOf } from './entries.ts'

/** What the start of an app with a directory asks for. It waits for lists that are the only ones of their tabs. */
export const feature: Feature = {
  prefetch(tabs) {
    const awaited: Promise<void>[] = []
    for (const tab of tabs) {
      const lists = entriesOf(tab)
      const first = lists[0]?.id
      if (tab.name === 'directory') {
        const featured = tab.directory_featured_categoryId as string | undefined
        if (featured) void directoryData.fetchFeatured(featured)
      } else if (first === undefined) continue
      else if (tab.name === 'directoryHead') void directoryData.fetchHead(first)
      else if (tab.name === 'directoryList' && lists.length === 1) {
        awaited.push(prefetchOnlyList(tab, String(first)))
      }
    }
    return Promise.all(awaited)
  },
  missing() {
    const lists = Object.values(directoryData.singleLists || {})
    return lists.some(isListAwaited) ? 'loading directory' : undefined
  },
}

async function prefetchOnlyList(tab: Tab, listId: string): Promise<void> {
  if (!local.getItem('lat')) {
    position.getLocation()
    return
  }
  directoryData.singleLists ||= {}
  directoryData.singleLists[tab.tab_id] = listId
  await prefetchSingleList(listId)
}
