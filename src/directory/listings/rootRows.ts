import { isRecord, recordsIn } from '../../core/isRecord.ts'
import { jsonOf, patience, request } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import { dispatch } from '../../shell/dispatch.ts'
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
  /** An address, or the markup of a category's icon. */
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
  if (!only || entries.length > 1) return entries.map((entry) => ({ ...entry, isCategory: false }))
  const list = keptList(only.id)
  return list?.type === 'simple' ? list.items?.map(rowOf) : undefined
}

/** Fetches the tabs of the app anew. A failure leaves them as they are. */
export async function renewTabs(): Promise<void> {
  await findPhone()
  const { appcode, serviceURL } = settings
  const options = { method: 'POST', query: { appcode }, timeout: patience } as const
  const answer = jsonOf(await request(`${serviceURL}getTabs.php`, options))
  if (!isRecord(answer) || !Array.isArray(answer.tabs)) return
  // Links and locks go by this list. What the start has noted there, such as the pages of a tier, is in no download.
  const known = state.json_Tab_buf?.tabs
  const tabs = recordsIn<Tab>(answer.tabs)
  state.json_Tab_buf = { tabs: tabs.map((tab) => ({ ...dispatch.findTabById(known, tab.tab_id), ...tab })) }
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
