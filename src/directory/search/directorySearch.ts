import { local } from '../../core/local.ts'
import { readAmount } from '../../core/prices.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { stringTools } from '../../core/tools/string.ts'
import type { Tab } from '../../core/types.ts'
import { forms, type FormValues, type FormWidget } from '../../forms/index.ts'
import type { Panel } from '../../screen/index.ts'
import { adverts } from '../../services/adverts.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { alerts } from '../../ui/alerts.ts'
import { tellNothingCame } from '../directoryStore.ts'
import { openDirectoryPage } from '../listingPage.ts'
import { listingRows, mapButton } from '../listings.ts'
import { pagedList } from '../pagedList.ts'
import { askDirectory, here, type DirectoryReply } from '../service.ts'
import { directorySkin, type DirectorySkin } from '../skin.ts'
import type { DirectoryListing } from '../types.ts'

const milesPerKilometre = 0.621371

/** The search tab: the owner's form, and the listings that fit it. */
export const directorySearch = {
  open(title: string, isMainTab: boolean, tabId?: string): Panel {
    const tab =
      dispatch.findTabById(state.json_Tab_buf?.tabs, tabId) ??
      dispatch.findTab(state.json_TabInfo?.tabs, 'directorySearch', title)
    const submitFn = (_data: FormValues, form: FormWidget) => directorySearch.submit(tab, form)
    return forms.showMoreFormPanel(title, { tab, isMainTab, submitFn }, tabId)
  },

  async submit(tab: Tab | undefined, form: FormWidget): Promise<void> {
    if (settings.app_hasAds) adverts.open({ position: 'bottom' })
    const answer = await askDirectory(
      { ...here(), ...inMiles(form.getData()) },
      { first: deviceName(), msg: 'Loading...' },
    )
    if (answer.kind === 'listings') openResults(tab, answer.listings)
    else if (answer.kind === 'empty' || answer.kind === 'failed') tellNothingCame(answer)
    else alerts.alert('Sorry', refusalOf(answer))
  },
}

function openResults(tab: Tab | undefined, listings: DirectoryListing[]): void {
  const id = 'searchResult'
  const title = 'Search result'
  const list = pagedList({
    ...listingRows(searchSkin(tab), id),
    records: listings,
    // What was found stays as it is until the next search.
    renew: () => Promise.resolve(undefined),
  })
  state.global_directoryListSearch = openDirectoryPage({
    tab,
    title,
    buttons: [{ xtype: 'spacer' }, mapButton(list, title, id)],
    items: [list],
    onClose() {
      if (settings.app_hasAds) adverts.open({ position: 'top' })
    },
  })
}

function searchSkin(tab: Tab | undefined): DirectorySkin {
  return {
    ...directorySkin(tab),
    heldAs: 'global_directorySearch',
    notes: ['phone', 'range', 'price'],
    reportsViews: false,
    asksWith: deviceName(),
    errorUid: 128,
  }
}

/** By which the service knows the phone. */
function deviceName(): Record<string, string> {
  return { udid: String(local.getItem('deviceToken')) }
}

/** Where distances are shown in kilometres, they are entered in them too. The service wants miles. */
function inMiles(values: FormValues): FormValues {
  const { range } = values
  const isMetric = Boolean(state.json_AboutInfo?.units_distance_metric)
  const distance = readAmount(range)
  return isMetric && distance ? { ...values, range: distance * milesPerKilometre } : values
}

function refusalOf(answer: DirectoryReply): string {
  const failure = failureOf(answer)
  if (failure) return `Exeption: ${stringTools.escapeHtml(failure)}`
  return 'Your request could not be completed, please try again later.'
}

/** Why nothing can be read from an answer; undefined when it holds something else than listings. */
function failureOf(answer: DirectoryReply): string | undefined {
  if (answer.kind === 'other') return answer.json === null ? 'null' : undefined
  if (answer.kind !== 'unreadable') return undefined
  try {
    return String(JSON.parse(answer.text))
  } catch (error) {
    return String(error)
  }
}
