import type { Feature } from '../core/feature.ts'
import './content.css'
import { contentAudio } from './contentAudio.ts'
import { contentHtml } from './contentHtml.ts'
import { contentPage, favouriteButton } from './contentPage.ts'
import { favourites, listBeingTapped, showFavouritesBadge } from './favourites.ts'
import { publishNames } from './names.ts'
import { watchWebLinks } from './webLinks.ts'

export const feature: Feature = {
  publish() {
    publishNames()
    watchWebLinks()
  },
  tabTypes: {
    blobview: {
      bar: (tab) => contentPage.describe(tab.name, tab.label, 0, tab.tab_id, tab),
      buttons: (tab, card) =>
        card && tab?.add_fav === 'true'
          ? [{ xtype: 'spacer' }, favouriteButton(tab, `blobview-1_${card.id}`)]
          : undefined,
      list(tab) {
        const list = listBeingTapped()
        return contentPage.open(tab.label, tab.tab_id, Boolean(list), list, tab)
      },
    },
    blobFavourite: {
      bar: (tab) => favourites.describe(tab.name, tab.label, 0),
      list: (tab) => favourites.open(tab.label),
    },
  },
  restore: showFavouritesBadge,
  onTabSwitch: () => contentAudio.stop(),
  calls: {
    prepareHtml: (html) => contentHtml.prepare(html),
    bindVideos: () => contentPage.bindVideos(),
    stopContentAudio: () => contentAudio.stop(),
  },
}
