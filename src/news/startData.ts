import type { Feature } from '../core/feature.ts'
import { feeds } from './feeds.ts'

/** What the start of an app with news waits for. */
export const feature: Feature = {
  prefetch: (tabs) => tabs.forEach(({ url, tab_id }) => void feeds.getNewsData(url, tab_id)),
  missing: () => feeds.missing(),
}
