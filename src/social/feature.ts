import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { showMore } from '../shell/showMore.ts'
import { facebook, FacebookTabHelper, fetchAhead as fetchPage } from './facebook.ts'
import './social.css'
import { SocialHtmlHelper } from './socialHelper.ts'
import { fetchAhead as fetchAccount, twitter, TwitterHelper } from './twitter.ts'

export const feature: Feature = {
  publish() {
    publish({ SocialHtmlHelper, FacebookTabHelper, TwitterHelper })
    publish(facebook)
    publish(twitter)
  },
  tabTypes: {
    facebook: {
      bar: (tab) => facebook.createFacebookLikerPanel(tab.name, tab.label, 0, tab.tab_id, tab),
      list: (tab) =>
        showMore(facebook.createFacebookLikerPanel(tab.name, tab.label, 1, tab.tab_id, tab), { tab }),
    },
    twitter: {
      bar: (tab) => twitter.createTwitterLikerPanel(tab.name, tab.label, 0, tab.tab_id, tab),
      list: (tab) =>
        showMore(twitter.createTwitterLikerPanel(tab.name, tab.label, 1, tab.tab_id, tab), { tab }),
    },
  },
  prefetch(tabs) {
    for (const tab of tabs) (tab.name === 'twitter' ? fetchAccount : fetchPage)(tab)
  },
}
