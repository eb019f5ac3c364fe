import { whileBlocked } from '../core/blocked.ts'
import { helpers } from '../services/helpers.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { wait } from '../core/wait.ts'
import type { Tab } from '../core/types.ts'
import type { FormReply, FormValues } from '../forms/index.ts'
import { closeKeyboard, Form } from '../screen/fields.ts'
import { Panel, type PanelConfig } from '../screen/index.ts'
import { adverts } from '../services/adverts.ts'
import { userSession } from '../services/session.ts'
import { userProfile } from '../services/userProfile.ts'
import { logoutEntry } from '../shell/logoutEntry.ts'
import { mainPanel } from '../shell/mainPanel.ts'
import { alerts } from '../ui/alerts.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { mask } from '../ui/mask.ts'
import { coveringBackground } from './background.ts'
import { leaveLockedCard, leavePanel, selectTab } from './behindLogin.ts'
import { crmIntegrations } from './crm/integrations.ts'
import { externalLogins, type ExternalLoginResult } from './externalLogin.ts'
import { facebookLogin, type FacebookResult } from './facebook.ts'
import { ForgottenPassword } from './forgottenPassword.ts'
import { openLockPage } from './lockPage.ts'
import { loginForm, loginText } from './loginForm.ts'
import { Registration } from './registration.ts'

interface LoginWidgetOptions {
  lockedTab?: Tab | false
  /** The panel to show after the login. */
  lockedTabPanel?: Panel | undefined
  /** The login stands in front of the whole app: there is no way back. */
  appLock?: boolean
  loginCallback?: () => void
  cancelCallback?: () => void
  background?: unknown
  showDisclaimer?: boolean
  disclaimerFn?: () => void
}

/** The phone's keyboard takes this long to close. */
const KEYBOARD_TIME = 100

const notNow = 'Could not complete the login at this time. Please try again later.'

/** The login in front of a locked tab or app, with the ways in that the tab allows. */
export class LoginWidget {
  // The bits of a tab's lock level.
  static readonly LOGIN_TYPE_SYSTEM = 1
  static readonly LOGIN_TYPE_FACEBOOK = 2
  static readonly LOGIN_TYPE_NATIVE = 4

  options: LoginWidgetOptions
  lockedTab: Tab | false
  lockedTabPanel: Panel | undefined
  showSystemLogin = true
  showFacebookLogin = false
  showNativeLogin = false
  showRegistrationForm = true
  /** Users may sign in with the business's own system. */
  showIntegration = crmIntegrations().length > 0
  loginForm: Form | undefined
  loginPanelContainer: Panel | undefined
  private readonly registration = new Registration()

  constructor(options: LoginWidgetOptions = {}) {
    this.options = options
    this.lockedTab = options.lockedTab || false
    this.lockedTabPanel = options.lockedTabPanel
    if (!this.lockedTab) return
    this.showRegistrationForm = Number.parseInt(String(this.lockedTab.registration_hidden)) !== 1
    if (this.lockedTab.tab_locked === undefined) return
    const level = Number.parseInt(String(this.lockedTab.tab_locked))
    const allows = (type: number) => (level & type) !== 0
    this.showSystemLogin = allows(LoginWidget.LOGIN_TYPE_SYSTEM)
    this.showFacebookLogin = allows(LoginWidget.LOGIN_TYPE_FACEBOOK) && platformInfo.isNative()
    this.showNativeLogin = allows(LoginWidget.LOGIN_TYPE_NATIVE) || this.showFacebookLogin
  }

  getLoginPanel(): Panel {
    if (this.showSystemLogin && this.showRegistrationForm) void this.registration.prefetch()
    this.getlockedTabPanel()
    // Below the login of a bar tab, the page of the old tab stays: the user may go back to it.
    if (state.overlay_View && state.overlay_View === this.lockedTabPanel) state.overlay_View.hide()
    this.loginForm?.destroy()
    this.loginForm = new Form(this.form())
    this.loginPanelContainer = new Panel({
      cls: 'loginPanelWrapper',
      style: { '--login-background': coveringBackground(this.options.background) || '#000' },
      layout: 'fit',
      items: [this.loginForm],
    })
    if (this.options.appLock) adverts.close()
    return this.loginPanelContainer
  }

  /** What the login uncovers. The bar switches to a tab of its own, and a locked app shows its page by itself. */
  getlockedTabPanel(): Panel | undefined {
    if (!this.isOnTabbar() && !this.options.appLock) this.lockedTabPanel ??= state.overlay_View || undefined
    return this.lockedTabPanel
  }

  showLockedTab(): void {
    const panel = this.getlockedTabPanel()
    panel?.show()
    panel?.fire('unlock', panel)
  }

  hideLockedTab(): void {
    this.getlockedTabPanel()?.hide()
  }

  form(): PanelConfig {
    const { appLock, showDisclaimer, disclaimerFn } = this.options
    return loginForm({
      back: appLock ? undefined : () => this.back(),
      password: this.showSystemLogin
        ? {
            submit: () => this.submit(),
            register: this.showRegistrationForm ? () => this.showCreateUser() : undefined,
            forgotten: () => this.askForPassword(),
          }
        : undefined,
      integration: this.showIntegration ? () => void this.showCrmAuth() : undefined,
      facebook: this.showFacebookLogin ? () => this.loginWithFacebook() : undefined,
      apple: this.takesApple() ? () => this.loginWithApple() : undefined,
      disclaimer: showDisclaimer ? () => disclaimerFn?.() : undefined,
    })
  }

  private loginWithFacebook(): void {
    const answered = (result: FacebookResult) => this.facebookAnswered(result)
    facebookLogin.facebook.login({ success_callback: answered, fail_callback: answered, inOverlay: true })
  }

  private loginWithApple(): void {
    externalLogins.loginWithApple.login({ externalLoginCallback: (result) => this.serviceAnswered(result) })
  }

  takesApple(): boolean {
    return this.showNativeLogin && externalLogins.loginWithApple.isAvailable()
  }

  back(): void {
    this.loginForm?.reset()
    adverts.open({ reopen: true })
    if (!this.isOnTabbar()) {
      if (state.overlay_View === this.lockedTabPanel) helpers.hideOverlay()
      leavePanel(this.getlockedTabPanel(), () => this.hideLockedTab())
    }
    this.options.cancelCallback?.()
    leaveLockedCard()
  }

  submit(): void {
    closeKeyboard()
    void whileBlocked(this.login())
  }

  private async login(): Promise<void> {
    await wait(KEYBOARD_TIME)
    const { username, password } = this.loginForm?.getValues() as { username: string; password: string }
    this.showError('')
    await userSession.doLogin(
      { username, password },
      {
        onLoginSuccess: () => this.loggedIn(),
        onLoginFailure: () => this.refuse('invalid credentials!'),
        onLoginError: () => alerts.alertSorry(notNow),
      },
    )
  }

  private refuse(reason: string): void {
    this.loginForm?.reset()
    this.showError(loginText(`locked-login|text|${reason}`, 'sentence'))
  }

  private showError(message: string): void {
    this.loginForm?.items.find((item) => item.hasCls('loginErrorText'))?.setContent(message)
  }

  askForPassword(): void {
    const form = this.loginForm
    if (form) void new ForgottenPassword({ form, usernameFieldName: 'username' }).requestForgottenPassword()
  }

  showCreateUser(): void {
    void this.registration.open({
      background: this.options.background,
      submitSuccessFn: (values, reply) => void this.registered(values, reply),
    })
  }

  /** Logs in the user who has just registered. */
  async registered(values: FormValues, reply: FormReply): Promise<void> {
    if (reply.form_submit_status !== 'success') return
    const names = ['username', 'Username', 'email', 'Email']
    const username = String(names.map((name) => values[name]).find(Boolean) ?? '')
    await userSession.doLogin(
      { username, password: String(values.Password ?? '') },
      {
        onLoginSuccess: () => {
          this.registration.close()
          this.uncover()
        },
        onLoginFailure: () => {
          // The login below says what has happened.
          this.registration.close()
          this.refuse('registration failed!')
        },
        onLoginError: () => alerts.alertSorry(notNow),
      },
    )
  }

  /** Lets customers of the business's own system sign in with that. */
  async showCrmAuth(): Promise<void> {
    const screen = await fetchScreen(import('./crm/signIn.ts'))
    if (!screen) return
    const signIn = new screen.CrmSignIn({
      verificationCallback: () => {
        page.hide({ type: 'fade' })
        this.uncover()
      },
    })
    const page = openLockPage({
      title: 'CRM Registration',
      background: this.options.background,
      layout: 'fit',
      scroll: false,
      items: [signIn.panel],
    })
  }

  facebookAnswered({ userId, failure }: FacebookResult): void {
    if (userId && !failure) this.startLimitedSession(userId, settings.facebookLimitedSessionMarker)
    else this.loginForm?.reset()
  }

  serviceAnswered({ success, userId }: ExternalLoginResult): void {
    if (success) this.startLimitedSession(userId, settings.externalLimitedSessionMarker)
  }

  /** Logs in a user whom another service has recognised: there are no tokens. */
  private startLimitedSession(userId: string | number | undefined, userAccessToken: string): void {
    userSession.setSession({ userId, userAccessToken })
    void userProfile.refresh()
    this.loggedIn()
  }

  loggedIn(): void {
    mask.hide()
    if (this.lockedTab && this.isOnTabbar()) {
      // The home tab after the login to a locked app, else the tab that was asked for.
      selectTab((this.options.appLock && state.app.tabs?.homeTab) || this.lockedTab)
    }
    state.prev_active_panel = state.active_panel
    state.active_panel = this.getlockedTabPanel()
    this.uncover()
  }

  /** Closes the lock screen, and shows what it was in front of. */
  private uncover(): void {
    this.options.loginCallback?.()
    closeKeyboard()
    this.showLockedTab()
  }

  /** Content may open a tab of the bar as a child panel, too, and a newer tab list may have it elsewhere. */
  private isOnTabbar(): boolean {
    return Boolean(!this.lockedTabPanel && this.lockedTab && mainPanel.cardOf(this.lockedTab))
  }

  static addLogoutButton(): void {
    logoutEntry.show()
  }
}

export const login = { LoginWidget }
