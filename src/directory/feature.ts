import type { Feature } from '../core/feature.ts'
import { showMore } from '../shell/showMore.ts'
import { alerts } from '../ui/alerts.ts'
import { directionsButton, directionTab } from './directionTab.ts'
import './directory.css'
import { directoryTab } from './directoryTab.ts'
import { countFavourites } from './favourites.ts'
import { favouritesButtons, favouritesTab } from './favouritesTab.ts'
import { headTab } from './headTab.ts'
import { ListRoot } from './listings/listRoot.ts'
import { listTab } from './listings/listTab.ts'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    directory: {
      bar: (tab) => directoryTab.describe(tab.label, true, tab),
      list(tab) {
        const content = directoryTab.describe(tab.label, false, tab)
        if (content) return showMore(content, { tab })
        alerts.alert('Sorry', "We couldn't find any results")
        return undefined
      },
    },
    directoryFavourites: {
      bar: (tab) => favouritesTab.describe(tab.label, true, tab.tab_id),
      list: (tab) => showMore(favouritesTab.describe(tab.label, false, tab.tab_id), { tab }),
      buttons: (tab) => tab && favouritesButtons(tab),
    },
    directoryHead: {
      bar: (tab) => headTab.describe(tab.name, tab.label, false, tab.tab_id),
      list: (tab) => showMore(headTab.describe(tab.name, tab.label, true, tab.tab_id), { tab }),
    },
    directoryList: listTab,
    direction: {
      bar: (tab) => directionTab.describe(tab.name, tab.label, false, tab.tab_id),
      list: (tab) => showMore(directionTab.describe(tab.name, tab.label, true, tab.tab_id), { tab }),
      buttons: (tab) => tab && [{ xtype: 'spacer' }, directionsButton(tab)],
    },
  },

  restore() {
    void countFavourites()
    // Phones keep an app open for days, browsers too. A connection that comes and goes is no reason to load a long list again.
    window.addEventListener('visibilitychange', () => {
      if (!document.hidden && ListRoot.last?.panel.isVisible()) void ListRoot.last.renew()
    })
  },
}
