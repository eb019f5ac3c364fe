import { isRecord } from '../core/isRecord.ts'
import { keptAnswer } from '../core/keptAnswer.ts'
import { jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { toLocalDate } from '../core/tools/string.ts'
import { connection } from '../services/connection.ts'

/** An entry of a feed, as the service has read it. Titles and contents are HTML from outside. */
export interface NewsEntry {
  title?: string | null
  /** The address of the whole article. */
  link?: string | null
  content?: string | null
  publishedDate?: string | null
  /** The type and the address of a picture or sound that comes with it. */
  media_type?: string | null
  media_url?: string | null
}

interface NewsFeed {
  success: true | 1
  entries: NewsEntry[]
}

/** Time in ms for an outside feed, for which the start of the app waits. */
const patience = 10_000

/** The feeds of all news tabs. */
export const feeds = {
  /** By the tab's id: true for a feed that the service refused, false for one that could not be had. */
  json_News_Shopping: {} as Record<string, NewsFeed | boolean>,

  /** Fetches a feed. Without a connection the entries of the last time stand in. */
  async getNewsData(feedUrl: string | null | undefined, tabId: string): Promise<void> {
    const address = `${settings.serviceURL}getRssFeedJson.php`
    const { value, isFresh, reply } = await keptAnswer(`news_${tabId}`, address, readFeed, {
      form: { rss_feed_url: feedUrl },
      timeout: patience,
      isPublic: true,
    })
    const wasRefused = !isFresh && jsonOf(reply) !== undefined
    feeds.json_News_Shopping[tabId] = wasRefused || (value ?? false)
  },

  /** What the start still waits for. */
  missing(): string | undefined {
    if (state.is_running_in_offline) return undefined
    const id = Object.keys(state.news_is_in_app ?? {}).find((one) => !(one in feeds.json_News_Shopping))
    return id && `loading news :${id}`
  },

  /** The entries of a tab's feed with their dates as the list shows them. When they can't be had, the user is told. */
  createJSONNewsMenu(tabId: string): NewsEntry[] | undefined {
    const feed = feeds.json_News_Shopping[tabId]
    if (!feed) {
      connection.handle_load_error()
      return undefined
    }
    if (feed === true) return []
    return feed.entries.map((entry) => ({ ...entry, publishedDate: localDate(entry.publishedDate ?? '') }))
  },
}

function readFeed(json: unknown): NewsFeed | undefined {
  if (!isRecord(json) || (json.success !== true && json.success !== 1)) return undefined
  const entries: unknown[] = Array.isArray(json.entries) ? json.entries : []
  return { ...json, success: json.success, entries: entries.filter(isRecord) }
}

/** "10 Jun 2003 04:00", with or without the day of the week, or "2003-06-10". */
const feedDate = /^([a-z]{3}, *)?\d{1,2} [a-z]{3} \d{2,4} \d|^\d{4}-\d\d-\d\d/i

/** "Tue, 10 Jun 2003 05:00:00" on the phone's clock. A text that is no date stays as it is. */
export function localDate(published: string): string {
  // Feeds write "2003-06-10 04:00:00 Z", too.
  const standard = published.replace(/^(\d{4}-\d\d-\d\d) ([\d:.]+) ?/, '$1T$2').toUpperCase()
  const date = toLocalDate(feedDate.test(published) ? standard : NaN)
  if (Number.isNaN(date.getTime())) return published
  const onClock = new Date(date.getTime() - date.getTimezoneOffset() * 60_000)
  return onClock.toUTCString().replace(' GMT', '')
}
