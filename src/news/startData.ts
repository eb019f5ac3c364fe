import type { Feature } from '../core/feature.ts'
import { feeds } from './feeds.ts'

/** What the start of an app with news waits for. */
export const feature: Feature = {
  prefetch: (tabs) => Promise.all(tabs.map(({ url, tab_id }) => feeds.getNewsData(url, tab_id))),
  missing: () => feeds.missing(),
}
