import { html } from 'lit-html'
import { whileBlocked } from '../core/blocked.ts'
import { appState } from '../core/appState.ts'
import { helpers } from '../services/helpers.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { wait } from '../core/wait.ts'
import type { Tab } from '../core/types.ts'
import type { FormReply, FormValues } from '../forms/index.ts'
import { closeKeyboard, Form, TextField } from '../screen/fields.ts'
import { Component, Panel, Toolbar, type Description, type Item, type PanelConfig } from '../screen/index.ts'
import { adverts } from '../services/adverts.ts'
import { userSession } from '../services/session.ts'
import { userProfile } from '../services/userProfile.ts'
import { childPanels, hasBurger } from '../shell/page.ts'
import { lock } from '../shell/lock.ts'
import { logoutEntry } from '../shell/logoutEntry.ts'
import { mainPanel } from '../shell/mainPanel.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { localiseText, type TextOptions } from '../ui/localiseText.ts'
import { mask } from '../ui/mask.ts'
import { coveringBackground } from './background.ts'
import { crmIntegrations } from './crm/integrations.ts'
import { externalLogins, type ExternalLoginResult } from './externalLogin.ts'
import { facebookLogin, type FacebookResult } from './facebook.ts'
import { ForgottenPassword } from './forgottenPassword.ts'
import { openLockPage } from './lockPage.ts'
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
  _showNativeLogin = false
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
    this._showNativeLogin = allows(LoginWidget.LOGIN_TYPE_NATIVE) || this.showFacebookLogin
  }

  getLoginPanel(): Panel {
    if (this.showSystemLogin && this.showRegistrationForm) void this.registration.prefetch()
    this.getlockedTabPanel()
    // Below the login of a bar tab, the page of the old tab stays: the user may go back to it.
    if (state.overlay_View && state.overlay_View === this.lockedTabPanel) state.overlay_View.hide()
    this.loginForm?.destroy()
    this.loginForm = new Form(this._getLoginFormStructure())
    this.loginPanelContainer = new Panel({
      cls: 'loginPanelWrapper',
      style: { '--login-background': coveringBackground(this.options.background) || '#000' },
      layout: 'fit',
      items: [this.loginForm],
    })
    if (this.options.appLock) adverts.close()
    return this.loginPanelContainer
  }

  /** What the login uncovers. A tab on the bar has no such panel: the bar switches to it. */
  getlockedTabPanel(): Panel | undefined {
    if (!this._isOnTabbar()) this.lockedTabPanel ??= state.overlay_View || undefined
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

  _getLoginFormStructure(): PanelConfig {
    const { appLock, showDisclaimer, disclaimerFn } = this.options
    const items: Item[] = []
    if (this.showSystemLogin) items.push(...this._getPasswordBlock())
    if (this.showIntegration || this.showFacebookLogin || this._shouldShowLoginWithApple())
      items.push(this._getOutsideBlock())
    if (showDisclaimer) {
      const cls = 'secondaryActionButton'
      items.push({
        id: 'disclaimer-link',
        items: [textButton('locked-login|button|show disclaimer', cls, () => disclaimerFn?.())],
      })
    }
    return {
      id: 'loginform',
      cls: 'darkForm',
      scroll: true,
      dockedItems: appLock ? [] : [this._getHeader()],
      items,
    }
  }

  _getHeader(): Toolbar {
    const back = button.createBackConfig({
      cls: 'white',
      preventBurgerButton: true,
      handler: () => this._back(),
    })
    return new Toolbar({ cls: 'loginHeaderBar', items: [back] })
  }

  _getPasswordBlock(): Item[] {
    const username = new TextField({
      id: 'unameid',
      name: 'username',
      label: text('locked-login|label|username'),
      autocomplete: 'username',
    })
    username.control.setAttribute('autocapitalize', 'off')
    return [
      new Component({ content: html`<h1 class="loginTitle">${text('locked-login|title|login')}</h1>` }),
      {
        cls: 'loginFields',
        items: [
          username,
          new TextField({
            id: 'passwordid',
            name: 'password',
            type: 'password',
            label: text('locked-login|label|password'),
            autocomplete: 'current-password',
          }),
        ],
      },
      new Component({ cls: 'loginErrorText' }),
      textButton('tab-account-details|button|login', 'button submitButton white', () =>
        this._loginForm_submit(),
      ),
      ...(this.showRegistrationForm
        ? [
            textButton('locked-login|button|create an account', 'button submitButton white', () =>
              this.showCreateUser(),
            ),
          ]
        : []),
      textButton('locked-login|button|forgotten your password?', 'ForgottenPasswordButton', () =>
        this._loginForm_forgottenPassword(),
      ),
    ]
  }

  _getOutsideBlock(): Description {
    const items: Item[] = []
    if (this.showSystemLogin) {
      const or = text('locked-login|title|or', 'upper')
      items.push(new Component({ cls: 'loginSeparator', content: `- ${or} -` }))
    }
    if (this.showIntegration) {
      const cls = 'button submitButton white'
      items.push(textButton('locked-login|button|login with CRM', cls, () => void this.showCrmAuth()))
    }
    if (this.showFacebookLogin) {
      const login = () =>
        facebookLogin.facebook.login({
          success_callback: (result) => this._facebookLoginCallback(result),
          fail_callback: (result) => this._facebookLoginCallback(result),
          inOverlay: true,
        })
      items.push(textButton('locked-login|button|login with facebook', 'login-with-button facebook', login))
    }
    if (this._shouldShowLoginWithApple()) {
      const login = () =>
        externalLogins.loginWithApple.login({
          externalLoginCallback: (result) => this._externalLoginCallback(result),
        })
      items.push(textButton('locked-login|button|login with apple', 'login-with-button apple', login))
    }
    return { id: 'external-login', items }
  }

  _shouldShowLoginWithApple(): boolean {
    return this._showNativeLogin && externalLogins.loginWithApple.isAvailable()
  }

  _back(): void {
    this.loginForm?.reset()
    adverts.open({ reopen: true })
    if (!this._isOnTabbar()) {
      if (state.overlay_View === this.lockedTabPanel) helpers.hideOverlay()
      const panel = this.getlockedTabPanel()
      // The tab counted as opened, and would be asked for again after a reload.
      if (panel && !hasBurger(panel)) childPanels.handleBackButtonTap(panel, () => this.hideLockedTab())
      else {
        this.hideLockedTab()
        state.moreTabStack.pop()
        appState.takeBack()
      }
      // It has not been on show, and must not come later.
      panel?.destroy()
    }
    this.options.cancelCallback?.()
    leaveLockedCard()
    if (isSideNavigation()) {
      sideMenu.showSideMenu()
      return
    }
    const card = state.mainApp?.activeItem
    if (card?.tabType !== 'webview') return
    // Its page opens anew when the card is shown.
    afterSlide(() => card.fire('activate', card))
  }

  _loginForm_submit(): void {
    closeKeyboard()
    void whileBlocked(this._login())
  }

  async _login(): Promise<void> {
    await wait(KEYBOARD_TIME)
    const { username, password } = this.loginForm?.getValues() as { username: string; password: string }
    this._showError('')
    await userSession.doLogin(
      { username, password },
      {
        onLoginSuccess: () => this._loginSuccess(),
        onLoginFailure: () => this._refuse('invalid credentials!'),
        onLoginError: () => alerts.alertSorry(notNow),
      },
    )
  }

  _refuse(reason: string): void {
    this.loginForm?.reset()
    this._showError(text(`locked-login|text|${reason}`, 'sentence'))
  }

  _showError(message: string): void {
    this.loginForm?.items.find((item) => item.hasCls('loginErrorText'))?.setContent(message)
  }

  _loginForm_forgottenPassword(): void {
    const form = this.loginForm
    if (form) void new ForgottenPassword({ form, usernameFieldName: 'username' }).requestForgottenPassword()
  }

  showCreateUser(): void {
    void this.registration.open({
      background: this.options.background,
      submitSuccessFn: (values, reply) => void this._didSubmitRegistrationForm(values, reply),
    })
  }

  /** Logs in the user who has just registered. */
  async _didSubmitRegistrationForm(values: FormValues, reply: FormReply): Promise<void> {
    if (reply.form_submit_status !== 'success') return
    const names = ['username', 'Username', 'email', 'Email']
    const username = String(names.map((name) => values[name]).find(Boolean) ?? '')
    await userSession.doLogin(
      { username, password: String(values.Password ?? '') },
      {
        onLoginSuccess: () => {
          this.registration.close()
          this._uncover()
        },
        onLoginFailure: () => {
          // The login below says what has happened.
          this.registration.close()
          this._refuse('registration failed!')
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
        this._uncover()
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

  _facebookLoginCallback({ userId, failure }: FacebookResult): void {
    if (userId && !failure) this._startLimitedSession(userId, settings.facebookLimitedSessionMarker)
    else this.loginForm?.reset()
  }

  _externalLoginCallback({ success, userId }: ExternalLoginResult): void {
    if (success) this._startLimitedSession(userId, settings.externalLimitedSessionMarker)
  }

  /** Logs in a user whom another service has recognised: there are no tokens. */
  _startLimitedSession(userId: string | number | undefined, userAccessToken: string): void {
    userSession.setSession({ userId, userAccessToken })
    void userProfile.__account_userDetailsWidget_fetchAccountDetails()
    this._loginSuccess()
  }

  _loginSuccess(): void {
    mask.hide()
    this._selectLockedTab()
    state.prev_active_panel = state.active_panel
    state.active_panel = this.getlockedTabPanel()
    this._uncover()
  }

  /** Closes the lock screen, and shows what it was in front of. */
  _uncover(): void {
    this.options.loginCallback?.()
    closeKeyboard()
    this.showLockedTab()
  }

  /** The home tab after the login to a locked app, else the tab that was asked for. */
  _selectLockedTab(): void {
    if (!this.lockedTab || !this._isOnTabbar()) return
    const tab = (this.options.appLock && state.app.tabs?.homeTab) || this.lockedTab
    const isWebPage = tab.name === 'webview'
    const select = () => {
      const { mainApp } = state
      const card = mainPanel.cardOf(tab)
      if (card) mainApp?.setActiveItem(card)
      // The switch to a locked web page tab has closed its page.
      if (isWebPage) mainApp?.activeItem?.fire('activate', mainApp.activeItem)
    }
    if (isWebPage && tab.browserType === '_overlay') select()
    else afterSlide(select)
  }

  /** Content may open a tab of the bar as a child panel, too. */
  _isOnTabbar(): boolean {
    return Boolean(!this.lockedTabPanel && this.lockedTab && this.lockedTab.tabpos?.isOnTabbar)
  }

  static logoutTabPanel(): Description {
    return logoutEntry.card()
  }

  static logoutTabMoreConfig(): Tab {
    return logoutEntry.row()
  }

  static addLogoutButton(): void {
    logoutEntry.show()
  }
}

export const login = { LoginWidget }

/** A program may have opened a locked card behind the login; without one it must not stay. */
function leaveLockedCard(): void {
  const { mainApp } = state
  const isOpen = (card: Component | undefined) => {
    const tab = mainPanel.tabOf(card)
    return tab !== undefined && !lock.needsLogin(tab)
  }
  const active = mainPanel.tabOf(mainApp?.activeItem)
  if (!mainApp || !active || !lock.needsLogin(active)) return
  const home = state.app.tabs?.homeTab && mainPanel.cardOf(state.app.tabs.homeTab)
  const card = isOpen(home) ? home : mainApp.items.find(isOpen)
  if (card) mainApp.setActiveItem(card)
}

function afterSlide(work: () => void): void {
  setTimeout(work, state.app.appearance?.slideAnimationSpeed ?? 250)
}

function textButton(key: string, cls: string, handler: () => void): Description {
  return { xtype: 'button', cls, text: text(key), handler }
}

function text(key: string, letters: TextOptions['case'] = 'title'): string {
  return localiseText.getText(key, { case: letters })
}
