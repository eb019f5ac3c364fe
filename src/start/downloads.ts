import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { registry } from '../core/registry.ts'
import { patience } from '../core/request.ts'
import { hasSavedCopy, savedCopies } from '../core/savedCopies.ts'
import { settings } from '../core/settings.ts'
import { startLimit } from '../core/startLimit.ts'
import { state } from '../core/state.ts'
import { readTabs } from '../core/tabs.ts'
import type { AboutInfo, AppearanceInfo, TabList } from '../core/types.ts'
import { widgetMode } from '../core/widgetMode.ts'
import { texts } from '../screen/texts.ts'
import { adverts } from '../services/adverts.ts'
import { connection } from '../services/connection.ts'
import { styles } from '../shell/appearance/styles.ts'
import { mainPanel } from '../shell/mainPanel.ts'
import { localiseText } from '../ui/localiseText.ts'
import { obtain } from '../core/documents.ts'
import { prefetch } from './prefetch.ts'
import { endStart } from './readiness.ts'
import { startTracker } from './tracker.ts'

/**
 * The app definition: appearance, about and tab list, one after the other. Each keeps its last good text for a start
 * without a network.
 */
export const downloads = {
  getJsonAppearanceInfo(forceLocalJSON = false): void {
    void appearance(forceLocalJSON)
  },
  getJsonAboutInfo(forceLocalJSON = false): void {
    void about(forceLocalJSON)
  },
  /** Downloads the tab list, also for a pull to refresh. `callback` runs last, however the download ended. */
  getJsonTabInfo(forceLocalJSON = false, callback?: () => void): void {
    void tabList(forceLocalJSON, callback)
  },

  processAboutJson(): void {
    if (!state.json_AboutInfo) return
    state.json_AboutInfo.no_preferences_btn ??= false
    state.json_AboutInfo.units_distance_metric ??= false
  },
}

/** Time in ms for code that the browser has kept. */
const codeFromCache = 1000

async function appearance(forceLocal: boolean): Promise<void> {
  const source = await obtain<AppearanceInfo>({
    path: 'getAppearance.php',
    query: { appcode: appearanceAppcode() },
    savedAs: 'apperance',
    packaged: 'app/appearance.json',
    forceLocal,
    isValid: isAppearance,
  })
  state.json_AppearanceInfo = source.value
  // The owner's own choice, whatever the page's address makes of the rest.
  state.show_oddeven = source.value?.show_oddeven
  if (source.from === 'reply' && source.value) {
    state.json_AppearanceInfo = widgetMode.applyModeToAppearance(source.value)
    savedCopies.saveAppConfInfo('apperance', source.text)
  }
  if (state.json_AppearanceInfo) {
    try {
      styles.addAppearanceStyle()
    } catch (error) {
      console.warn("A part of the app's look could not be made", error)
    }
  } else reportLoadError(source.url)
  downloads.getJsonAboutInfo()
}

async function about(forceLocal: boolean): Promise<void> {
  const source = await obtain<AboutInfo>({
    path: 'getAbout.php',
    query: { exclude_fb: 'true', exclude_twitter: 'true', appcode: settings.appcode },
    savedAs: 'about',
    packaged: 'app/about.json',
    forceLocal,
    isValid: isRecord,
  })
  state.json_AboutInfo = source.value && widgetMode.applyModeToAboutInfo(source.value)
  if (!state.json_AboutInfo) {
    endStart(source.url)
    return
  }
  // The currency comes first: the steps below may read prices, and none of them may keep the app from it.
  state.currency = state.json_AboutInfo.currency?.[0] ?? ''
  texts.decimalMark = (state.currency && state.currency.decimal_separator) || '.'
  if (source.from === 'reply') {
    savedCopies.saveAppConfInfo('about', source.text)
    try {
      applyAbout(state.json_AboutInfo)
    } catch (error) {
      console.warn('Part of the business details could not be applied', error)
    }
  } else speakAsBefore(state.json_AboutInfo)
  downloads.getJsonTabInfo()
}

/** Without a connection the third of May must not turn into the fifth of March. */
function speakAsBefore({ app_country_code: country }: AboutInfo): void {
  if (country) localiseText.setCountry(country)
  registry.whenThere('checkLocaleSettings')
}

/** What the app takes from a newly downloaded about document. */
function applyAbout(document: AboutInfo): void {
  // An app without a country has opening times all the same.
  if (document.app_country_code) localiseText.setCountry(document.app_country_code)
  registry.whenThere('initPushNotifications')
  registry.whenThere('checkLocaleSettings')
  if (document.analytics) startTracker(String(document.analytics))
  if (document.admob_unit_id) adverts.setID()
  state.app.about.json = document
  registry.whenThere('setOpeningTimes', document.opening_times_details, document.opening_times_holiday)
}

async function tabList(forceLocal: boolean, callback?: () => void): Promise<void> {
  const source = await obtain<TabList>({
    path: 'getTabs.php',
    query: { appcode: settings.appcode },
    savedAs: 'tabs',
    packaged: 'app/tabs.json',
    forceLocal,
    isValid: isTabList,
    onLate: saveWithCode,
  })
  // The copy is for a start. Later the list in memory is better: the copy may lack the content of some pages.
  const list = source.from === 'reply' || state.app_firstLoad ? source.value : null
  if (list) list.tabs = readTabs(list.tabs)
  if (list && source.from === 'reply') list.tabs = mainPanel.tabsOfMode(list.tabs)
  // A new phone has nothing to put back: there the code of tabs that aren't on the bar may come after the start.
  const isFirstStart = state.app_firstLoad && !hasSavedCopy('tabs')
  const isWhole = !!list && !isFirstStart && (await hasAllCode(list))
  // Any start can do without that code when it can't be had: its first screens wait for what they need. A refresh keeps the
  // old list.
  if (list && (isWhole || state.app_firstLoad)) {
    // A start without a network needs a list whose code the phone has: the older copy stays.
    if (source.from === 'reply') {
      if (isWhole || isFirstStart) savedCopies.saveAppConfInfo('tabs', source.text)
      else saveWithCode(list, source.text)
    }
    // Listings that were kept belong to the old list.
    if (source.from === 'reply' || !source.failed) local.forget('directory')
    state.json_Tab_buf = list
    prefetch.processTabInfo()
    if (source.failed) reportLoadError(source.url)
  } else if (state.app_firstLoad) {
    state.json_Tab_buf = null
    endStart(source.url)
  } else reportLoadError(source.url)
  callback?.()
}

/**
 * Whether every type in the list can be shown soon: neither a start nor somebody who pulls a list to refresh it waits for
 * ever.
 */
function hasAllCode(list: TabList): Promise<boolean> {
  // What the phone has is there in a moment, even when silent answers have used up the time.
  const left = Math.max(codeFromCache, startLimit.left() ?? 0)
  return registry.loadFor(typesIn(list), state.app_firstLoad ? left : patience)
}

/** Keeps a tab list for the next start as soon as all its code is there. */
function saveWithCode(list: TabList, text: string): void {
  void registry.loadFor(typesIn(list)).then((isWhole) => {
    if (isWhole) savedCopies.saveAppConfInfo('tabs', text)
  })
}

function typesIn({ tabs }: TabList): string[] {
  return tabs.map((tab) => tab.name)
}

/** The preview player may show another app's colours than the one it plays. */
function appearanceAppcode(): string {
  const administered = local.getItem('admin_appcode')
  const before = local.getItem('prechanger_appcode')
  if (before === 'changer') {
    if (administered && !['null', 'NULL', 'Null'].includes(administered)) return administered
  } else if (before && local.getItem('previewApp_loginType') === 'CRM') return before
  return settings.appcode.split('::').at(-1) ?? settings.appcode
}

export function reportLoadError(url: string): void {
  connection.handle_load_error(settings.useLocalJSON < 0, url)
}

/** Every look has a page colour; an error record has none. */
function isAppearance(value: unknown): value is AppearanceInfo {
  return isRecord(value) && typeof value.page_colour === 'string'
}

function isTabList(value: unknown): value is TabList {
  return isRecord(value) && Array.isArray(value.tabs) && value.tabs.every(isRecord)
}
