import { local } from './local.ts'
import { calls } from './calls.ts'
import { prices } from './prices.ts'
import { settings } from './settings.ts'
import { isSideNavigation } from './state.ts'
import type { Tab } from './types.ts'

const RESTORE_PERIOD = 5 * 60_000
const INTERACTION_PERIOD = 5 * 60_000

/** The tab that the user looks at, kept so that an app opened again within minutes comes back to it. */
export class State {
  /** The bar or side-menu tab, and above it the child tabs opened from it. */
  tabs: Tab[] = []
  /** What the last `setTab` has replaced. */
  replaced: Tab[] = []
  isQuiet = false

  setTab(tab: Tab | undefined): void {
    if (!tab) return
    const isFirstPage = this.isFirstPage()
    this.replaced = this.tabs
    this.tabs = [tab]
    if (!isFirstPage) this.record()
  }

  /** Takes back the last `setTab`: its tab has not opened after all. */
  takeBack(): void {
    this.tabs = this.replaced
    this.record()
  }

  pushChildTab(tab: Tab): void {
    const isFirstPage = this.isFirstPage()
    this.tabs.push(tab)
    if (!isFirstPage) this.record()
  }

  /** Takes a closed tab off the chain: the one opened last, unless another is given. */
  popChildTab(tab = this.tabs.at(-1)): void {
    if (this.tabs.length === 0) {
      console.warn('untracked tab was closed')
      return
    }
    const at = this.tabs.findLastIndex((one) => one.tab_id === tab?.tab_id)
    if (at >= 0) this.tabs.splice(at, 1)
    this.record()
  }

  /** Runs a tab change that the player makes itself: it must not replace what the user left. */
  quietly(change: () => void): void {
    this.isQuiet = true
    try {
      change()
    } finally {
      this.isQuiet = false
    }
  }

  updateLastInteractionTime(): void {
    local.keep('last_interaction_time', localDateTime(new Date()))
  }

  getLastInteractionTime(): string | null {
    return local.getItem('last_interaction_time')
  }

  hasRestoreStateExpired(): boolean {
    const last = Date.parse(this.getLastInteractionTime()?.replace(' ', 'T') ?? '')
    // A time that can't be read compares as false: expired.
    return !(last + INTERACTION_PERIOD >= Date.now())
  }

  /** Side navigation opens its first page by itself. */
  isFirstPage(): boolean {
    return isSideNavigation() && this.tabs.length === 0
  }

  record(): void {
    if (this.isQuiet) return
    const tab = this.tabs.at(-1) ?? (calls.getHomeTab?.() || calls.getFirstTab?.())
    if (!tab) return
    calls.cacheTabChange?.({
      appcode: settings.appcode,
      tab: tab.tab_id || tab.name,
      openTiers: true,
      expiry: new Date(Date.now() + RESTORE_PERIOD),
    })
    this.updateLastInteractionTime()
  }
}

export const appState = new State()

/** "YYYY-MM-DD HH:mm:ss" */
function localDateTime(date: Date): string {
  const join = (parts: number[], mark: string) => parts.map((part) => prices.zeroPadding(part)).join(mark)
  const day = join([date.getFullYear(), date.getMonth() + 1, date.getDate()], '-')
  return `${day} ${join([date.getHours(), date.getMinutes(), date.getSeconds()], ':')}`
}
