import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { showMore } from '../shell/showMore.ts'
import { feeds } from './feeds.ts'
import { news } from './news.ts'
import './news.css'

export const feature: Feature = {
  publish() {
    publish(feeds)
    publish(news)
  },
  tabTypes: {
    rssfeed: {
      bar: (tab) => news.createNewsPanel(tab.name, tab.label, 0, tab.tab_id, tab),
      list: (tab) =>
        showMore(news.createNewsPanel(tab.name, tab.label, 1, tab.tab_id, tab), {
          tab,
          variable: 'news_panel',
        }),
    },
  },
}
