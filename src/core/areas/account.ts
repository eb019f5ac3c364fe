import type { Panel } from '../../screen/panel.ts'
import type { Tab } from '../types.ts'
import type { OpenPanel } from '../state.ts'

export interface IntroAuthOptions {
  lockedTab?: Tab | false
  /** The panel to show after the login. */
  lockedTabPanel?: Panel | undefined
  appLock?: boolean
  /** A colour or a picture, for apps without one for their logins. */
  background?: string | undefined
  showDisclaimer?: boolean
  disclaimerContent?: string | undefined
  /** Functions that run when the introduction has closed. */
  callbacks?: (() => void)[]
}

interface IntroAuth {
  /** Shows the introduction; false when there is nothing to show. */
  init(): boolean
  /** Adds a function that runs when the introduction has closed. */
  addCallback(callback: () => void): void
  /** Leaves the introduction, where it has a back button. */
  back(): boolean
}

/** What the player's shared code knows of logins and the account tab: variables, with their values before the start. */
export const accountState = {
  account_panel: undefined as OpenPanel,
  login_formWithAPI: undefined as OpenPanel,
  accountpanel_is_inmore: 1,
  /** The account tab's page to open next: 0 details, 1 history, 2 loyalty. */
  cachedButtonSelected: null as number | null,
  hasIntroLogin: false,
  introLogin: undefined as IntroAuth | false | undefined,
}

/** What `account/` does for code that can't import it. */
export interface AccountCalls {
  /** The intro slides, and the login in front of a locked tab or app. */
  introAuth(options: IntroAuthOptions): IntroAuth
  /** Asks for the login of a tab whose data comes from an outside service. */
  openTabLogin(tab: Tab, type: string, position?: number): void
  /** Logs the account tab out and builds its pages again. False when no account tab has been opened. */
  logoutAccountPage(): boolean
  /** Shows the logout entry, once. */
  addLogoutButton(): void
  /** The user's changed details that the server may not have. */
  unsentDetails(): Record<string, unknown> | undefined
  /** Sends them. */
  sendUnsentDetails(): Promise<void>
  /** Builds the account tab's pages again. */
  resetAccountPages(): void
  /** Starts Facebook's script in a browser. */
  startFacebook(): void
}
