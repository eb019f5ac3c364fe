import type { Feature } from '../core/feature.ts'
import { showMore } from '../shell/showMore.ts'
import { facebook, fetchAhead as fetchPage } from './facebook.ts'
import { publishNames } from './names.ts'
import './social.css'
import { fetchAhead as fetchAccount, twitter } from './twitter.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    facebook: {
      bar: (tab) => facebook.describe(tab.name, tab.label, 0, tab.tab_id),
      list: (tab) => showMore(facebook.describe(tab.name, tab.label, 1, tab.tab_id), { tab }),
    },
    twitter: {
      bar: (tab) => twitter.describe(tab.name, tab.label, 0, tab.tab_id),
      list: (tab) => showMore(twitter.describe(tab.name, tab.label, 1, tab.tab_id), { tab }),
    },
  },
  prefetch(tabs) {
    for (const tab of tabs) (tab.name === 'twitter' ? fetchAccount : fetchPage)(tab)
  },
}
