import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Item, PanelConfig } from '../screen/index.ts'
import { dispatch } from '../shell/dispatch.ts'
import { pageBackground } from '../shell/page.ts'
import { LoadedList } from '../ui/loadedList.ts'
import { renewFavourites } from './directoryStore.ts'
import { countFavourites, followFavourites, updateFavourites } from './favourites.ts'
import { listingRows, mapButton } from './listings.ts'
import { directorySkin, type DirectorySkin } from './skin.ts'
import type { DirectoryListing } from './types.ts'

const parentId = 'isFavorite'

/** The newest list of each tab, for the button in its title bar. */
const lists = new Map<string, LoadedList<DirectoryListing>>()

/** The tab with the listings that the user has saved. */
export const favouritesTab = {
  describe(title: string, _isMainTab: boolean, tabId: string): PanelConfig {
    const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, tabId, title)
    const skin: DirectorySkin = {
      ...directorySkin(tab),
      isFavourites: true,
      heldAs: 'global_directoryFavourite_tab',
      noListings: 'No Favourites Saved',
    }
    let isShown = false
    const list = new LoadedList<DirectoryListing>({
      isPublic: true,
      ...listingRows(skin, parentId),
      load() {
        const isPull = isShown && !state.is_running_in_offline
        isShown = true
        return countFavourites(isPull ? renewFavourites() : undefined)
      },
    })
    followFavourites(list)
    lists.set(tabId, list)
    return {
      title,
      scroll: true,
      bodyStyle: pageBackground(tab),
      items: [list],
      // Lists that have come since say what is new about a place.
      listeners: { beforeshow: () => void updateFavourites() },
    }
  },
}

export function favouritesButtons({ tab_id, label }: Tab): Item[] | undefined {
  const list = lists.get(tab_id)
  return list && [{ xtype: 'spacer' }, mapButton(list, label, parentId)]
}
