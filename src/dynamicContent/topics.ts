import { isRecord, recordsIn } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { storedJson } from '../core/storedJson.ts'
import type { Tab } from '../core/types.ts'
import { alerts } from '../ui/alerts.ts'

/** An entry of a tab's payload: a topic, or HTML that stands around the lists. */
interface DynamicContentItem {
  type?: string
  id?: string
  label?: string
  icon?: string | null
  header_blob?: string
  footer_blob?: string
}

/** A piece of what the owner says on a topic: a video or HTML. */
export interface DynamicContentBlock {
  type?: string
  content_blob?: string | null
  youtube_url?: string | null
  youtube_id?: string | null
  youtube_thumb?: string | null
}

/** A topic that the user has chosen. */
export interface Topic {
  item_id: string
  item_label: string
  item_icon?: string | null | undefined
  /** There once the topic has been opened. */
  dynamicResult_conents?: DynamicContentBlock[]
}

/** The topics of one tab. */
interface TabTopics {
  dynamic_content_tabid: string
  favourites: Topic[]
}

const storageKey = 'dynamiccontent'

/** What a tab's topics are stored under: "DailyTips_12", also after the owner has renamed the tab. */
export function keyOf({ label, tab_id }: Tab): string {
  const keys = recordsIn<TabTopics>(storedJson(storageKey)).map((one) => String(one.dynamic_content_tabid))
  const own = `${label.replaceAll(' ', '')}_${tab_id}`
  // Older players have begun anew at each renaming: the last one counts, unless the tab has an earlier name again.
  return keys.includes(own) ? own : (keys.findLast((key) => key.endsWith(`_${tab_id}`)) ?? own)
}

export function payloadOf({ tab_blob }: Tab): DynamicContentItem[] {
  const payload = typeof tab_blob === 'string' ? readJson(tab_blob) : tab_blob
  return typeof payload === 'object' && payload !== null ? Object.values(payload).filter(isRecord) : []
}

/** The tab's topics are the owner's choice, not the user's. */
export function isFixed({ no_prefs }: Tab): boolean {
  return no_prefs === 'true'
}

/** The chosen topics of all tabs, and their content for when there is no connection. */
export const repository = {
  /** With a tab whose topics are fixed, these are taken anew from its payload. */
  getAllGlobalDynamic(key?: string, tab?: Tab): TabTopics[] {
    if (key && tab && isFixed(tab)) repository.saveFavouritesItem(key, fixedTopics(tab))
    return recordsIn<TabTopics>(storedJson(storageKey))
  },

  saveAllGlobalDynamic(list: TabTopics[]): TabTopics[] {
    local.keep(storageKey, JSON.stringify(list))
    return repository.getAllGlobalDynamic()
  },

  getAllfavouritesItems(key: string, tab?: Tab): Topic[] {
    const list = repository.getAllGlobalDynamic(key, tab)
    return list.find(({ dynamic_content_tabid }) => dynamic_content_tabid === key)?.favourites ?? []
  },

  getFavouritesItem(key: string, topicId: string): Topic | null {
    return repository.getAllfavouritesItems(key).find(({ item_id }) => item_id === topicId) ?? null
  },

  saveFavouritesItem(key: string, favourites: Topic[]): void {
    const list = repository.getAllGlobalDynamic()
    const entry = { dynamic_content_tabid: key, favourites }
    const position = list.findIndex(({ dynamic_content_tabid }) => dynamic_content_tabid === key)
    if (position < 0) list.push(entry)
    else list[position] = entry
    repository.saveAllGlobalDynamic(list)
  },

  getAllDynamicResults(key: string, topicId: string): DynamicContentBlock[] {
    return repository.getFavouritesItem(key, topicId)?.dynamicResult_conents ?? []
  },

  saveDynamicContent(key: string, topicId: string, blocks: DynamicContentBlock[]): void {
    if (repository.getAllGlobalDynamic().length === 0) {
      const hint = 'you must create favouritesItem in current dynamic content widget'
      alerts.alert('Sorry', `Befor save dynamic content result, ${hint}`)
      return
    }
    const topics = repository.getAllfavouritesItems(key).map((topic) => {
      return topic.item_id === topicId ? { ...topic, dynamicResult_conents: blocks } : topic
    })
    repository.saveFavouritesItem(key, topics)
  },
}

function fixedTopics(tab: Tab): Topic[] {
  return payloadOf(tab)
    .filter(({ type }) => type !== 'favourites_header' && type !== 'favourites_footer')
    .map(({ id = '', label = '', icon }) => ({ item_id: String(id), item_icon: icon, item_label: label }))
}
