import { json } from './json.ts'
import { local } from './local.ts'
import { own } from './own.ts'
import { state } from './state.ts'
import type { TabList } from './types.ts'

/** Each document's key in the local store. */
const storageKeys = {
  apperance: 'apperance',
  tabs: 'tabs',
  menu: 'menu',
  gallery: 'gallery',
  loyalty_info: 'loyalty_info',
  about: 'about',
  loyalty: 'loyalty',
  dynamiccontent: 'dynamiccontent',
  event: 'events',
  directory: 'directory',
  directoryfavourites: 'directoryfavourites',
  videodirectory: 'videodirectory',
  MRWFoodDiary: 'MRWFoodDiary',
  FitnessTracker: 'FitnessTracker',
}

export type SavedDocument = keyof typeof storageKeys

const tabListLimit = 1_000_000
/** The number of HTML pages that keep their content in a tab list that is too large. */
const pagesKept = 7

/** The last downloaded text of each document, for a start without a network. */
export const savedCopies = {
  /**
   * Keeps a document's text. When that fails, the copy from before stays. Code outside may name others, which are ignored;
   * for an answer of a feature's own there is `keptAnswer`.
   */
  saveAppConfInfo(key: SavedDocument, text: string): void {
    const storageKey = own<string>(storageKeys, key)
    if (!storageKey) return
    try {
      local.setItem(storageKey, key === 'tabs' ? savedCopies.truncateTabData(text) : text)
    } catch (error) {
      console.log('error-------->', error)
    }
  },

  /**
   * The kept text: null when there never was one, empty for an unknown key. Reading the tab list marks the run as
   * offline.
   */
  getAppConfInfoSaved(key: SavedDocument): string | null {
    if (key === 'tabs') state.is_running_in_offline = true
    const storageKey = own<string>(storageKeys, key)
    if (!storageKey) return ''
    return local.getItem(storageKey)
  },

  /** Takes the content out of HTML pages, the later ones first, when the tab list is too large to store. */
  truncateTabData(text: string): string {
    // No character counts more than twice: most lists need no counting.
    if (text.length * 2 < tabListLimit || sizeOf(text) < tabListLimit) return text
    const list = json.parseJsonOrNull(text) as TabList
    const pages = list.tabs.filter((tab) => tab.name === 'blobview')
    for (const page of pages.slice(pagesKept)) page.tab_blob = ''
    const reduced = JSON.stringify(list)
    if (sizeOf(reduced) <= tabListLimit) return reduced
    for (const page of pages) page.tab_blob = ''
    return JSON.stringify(list)
  },
}

/** Whether there is a copy, without reading it. */
export function hasSavedCopy(key: SavedDocument): boolean {
  return local.getItem(storageKeys[key]) !== null
}

/** The size of a text in the store, where characters beyond Latin-1 count twice. */
function sizeOf(text: string): number {
  let size = text.length
  for (let at = 0; at < text.length; at++) if (text.charCodeAt(at) > 0xff) size++
  return size
}
