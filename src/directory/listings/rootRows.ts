import { isRecord } from '../../core/isRecord.ts'
import { jsonOf, patience, request } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { readTabs } from '../../core/tabs.ts'
import type { Tab } from '../../core/types.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { decorations } from '../decorations.ts'
import { keptList } from '../directoryStore.ts'
import { entriesOf } from '../entries.ts'
import { findPhone } from '../pagedList.ts'
import type { DirectoryCategory, DirectoryTabEntry, Id } from '../types.ts'

/** One row of the first list of a tab: an entry of the tab, or a category inside its only entry. */
export interface RootRow {
  id: Id
  name: string
  type?: string | undefined
  parent_id?: Id | undefined
  /** Markup. */
  icon?: string | undefined
  isCategory: boolean
}

/** What the builder has put into a tab, as the last download of the tabs has it. */
export function latestEntriesOf(tabId: Id): DirectoryTabEntry[] {
  const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)
  return tab ? entriesOf(tab) : []
}

/** The rows as they are now; undefined when the only entry holds no categories. */
export function rootRows(tabId: Id): RootRow[] | undefined {
  const entries = latestEntriesOf(tabId)
  const [only] = entries
  if (!only || entries.length > 1) {
    return entries.map((entry) => ({
      ...entry,
      icon: decorations.categoryIcon(entry.icon),
      isCategory: false,
    }))
  }
  const list = keptList(only.id)
  return list?.type === 'simple' ? list.items?.map(rowOf) : undefined
}

/** Fetches the tabs of the app anew. A failure leaves them as they are. */
export async function renewTabs(): Promise<void> {
  await findPhone()
  const { appcode, serviceURL } = settings
  const options = { method: 'POST', query: { appcode }, timeout: patience } as const
  const answer = jsonOf(await request(`${serviceURL}getTabs.php`, options))
  if (isRecord(answer)) takeIn(readTabs(answer.tabs))
}

/**
 * The bar and the lists of tabs hold the records of the start, with what that has noted in them, such as the pages of a tier.
 * So these get their new contents, and stay until the next start, also when they are gone.
 */
function takeIn(fresh: readonly Tab[]): void {
  const known = state.json_Tab_buf?.tabs ?? []
  const added: Tab[] = []
  for (const tab of fresh) {
    const old = dispatch.findTabById(known, tab.tab_id)
    if (old) Object.assign(old, tab)
    else added.push(tab)
  }
  const tabs = [...known, ...added]
  for (const tab of added) tab.pages = tabs.filter((one) => String(one.tab_parent_id) === String(tab.tab_id))
  state.json_Tab_buf = { tabs }
}

function rowOf(category: DirectoryCategory): RootRow {
  const { directory_id, directory_name, directory_type, directory_parent_id, directory_icon } = category
  return {
    id: directory_id ?? '',
    name: directory_name ?? '',
    type: directory_type,
    parent_id: directory_parent_id,
    icon: directory_icon,
    isCategory: true,
  }
}
