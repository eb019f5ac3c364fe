import { state } from '../core/state.ts'
import { contentActions, type ContentActionPayload } from '../shell/contentActions.ts'
import { navigate } from '../shell/navigate.ts'

/** An action that the native shell has asked for before the player was there. */
interface PendingAction {
  name?: unknown
  args?: unknown
}

/** The actions that the shell can name, with the arguments it sends. */
const actions = new Map<unknown, (...args: never[]) => void>([
  ['openTab', (tab: string | number) => void navigate.selectTab(tab)],
  ['contentAction', (payload: ContentActionPayload) => contentActions.do(payload)],
])

export const pendingActions = {
  /** Runs the shell's list in order, once the phone is ready. What can't be run stays in it for a later call. */
  processAppPendingActions(): void {
    const page = globalThis as { app_pendingActions?: unknown }
    if (!state.app_ready || !Array.isArray(page.app_pendingActions)) return
    page.app_pendingActions = (page.app_pendingActions as PendingAction[]).filter((entry) => !run(entry))
  },
}

function run(entry: PendingAction | null): boolean {
  const action = actions.get(entry?.name)
  if (!action) return false
  try {
    action(...((Array.isArray(entry?.args) ? entry.args : []) as never[]))
    return true
  } catch (error) {
    console.warn('A pending action failed', error)
    return false
  }
}
