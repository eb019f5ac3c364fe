import type { Tab } from '../core/types.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'

/** The login of a tab whose data comes from a service outside the builder's. It is apart from the user's session. */
export const tabLogin = {
  /** `position` is that of the tab on the bar. */
  async open(tab: Tab, type: string, position?: number): Promise<void> {
    const screen = await fetchScreen(import('./tabLoginForm.ts'))
    screen?.openTabLogin(tab, type, position)
  },
}
