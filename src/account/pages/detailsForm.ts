import { html } from 'lit-html'
import { userAddresses } from '../../addresses/index.ts'
import { whileBlocked } from '../../core/blocked.ts'
import { calls } from '../../core/calls.ts'
import { isRecord } from '../../core/isRecord.ts'
import { person } from '../../core/person.ts'
import { jsonOf, request } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import type { Tab } from '../../core/types.ts'
import { closeKeyboard, Form, TextField } from '../../screen/fields.ts'
import { Button, Component, type Item, type Panel } from '../../screen/index.ts'
import { userSession } from '../../services/session.ts'
import { userProfile } from '../../services/userProfile.ts'
import { logOut } from '../../shell/logOut.ts'
import { logoutEntry } from '../../shell/logoutEntry.ts'
import { pageBackground } from '../../shell/page.ts'
import { makeRoomForTyping } from '../../shell/typing.ts'
import { alerts } from '../../ui/alerts.ts'
import { button } from '../../ui/button.ts'
import { localiseText, localiseTextData } from '../../ui/localiseText.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import { requestAccountDeletion } from '../accountDeletion.ts'
import { ForgottenPassword } from '../forgottenPassword.ts'
import { details, type DetailsMode, type DetailsValues, type SentValues } from './details.ts'
import { takeOver, tellRefusal, unsentDetails } from './unsentDetails.ts'

const text = localiseText.from('tab-account-details', { case: 'title' })
const sentence = localiseText.from('tab-account-details|text', { case: 'sentence' })

/** Makes an account, logs in, or changes the details of the user for whom it was built. */
export class UserDetailWidget {
  submissionType: DetailsMode
  readonly panel: Panel
  private readonly form: Form
  private readonly userId = userSession.isLoggedIn() ? userSession.getUserId() : null
  /** What the form has shown or handed on: all else has been typed since. */
  private saved: Partial<DetailsValues> = {}
  /** What the form held when the server refused it. */
  private refused = ''
  private readonly heading = new Component({ content: '' })
  private readonly passwords = [
    new TextField({
      name: 'user_password',
      type: 'password',
      label: text('label|password'),
      placeholder: text('hint|password'),
    }),
    new TextField({ name: 'user_repassword', type: 'password', placeholder: text('hint|retype password') }),
  ] as const
  private readonly mainButton = new Button(
    button.createConfig({ id: 'main_account_button', handler: () => void whileBlocked(this.submit()) }),
  )
  private readonly question = new Component({ cls: 'loginOrSignup__message', content: '' })
  private readonly toggle = new Button(
    button.createConfig({
      cls: 'loginOrSignup__toggleButton inverse',
      handler: () => this.setMode(this.submissionType === 'create' ? 'login' : 'create'),
    }),
  )
  private readonly address = new Component({ cls: 'form-search', content: '' })
  /** What only new and changed accounts need, and what only a login needs. */
  private readonly parts: { account: Component[]; login: Component[] }

  constructor(tab?: Tab) {
    const isKnown = this.userId !== null
    this.submissionType = isKnown ? 'update' : 'create'
    userProfile.moveOlderKeys()
    const [password, repeated] = this.passwords
    repeated.control.setAttribute('aria-label', text('hint|retype password'))
    for (const field of this.passwords) {
      field.control.autocomplete = isKnown ? 'new-password' : 'on'
      field.control.addEventListener('input', () => this.markPasswords())
    }
    const name = new TextField({ name: 'user_fullname', label: text('label|name'), autocomplete: 'name' })
    const phone = new TextField({
      name: 'user_phone',
      type: 'tel',
      label: text('label|phone'),
      autocomplete: 'tel',
    })
    const forgotten = new Button(
      button.createConfig({
        id: 'fogotten_password_button',
        cls: 'login_fields inverse',
        text: text('button|forgotten password'),
        handler: () => this.forgottenPassword(),
      }),
    )
    this.parts = { account: [name, phone, repeated, this.address], login: [forgotten] }
    for (const part of this.parts.account) part.addCls('create_user_fields')
    repeated.addCls('account_repeated')

    this.form = new Form({
      cls: 'account__formBase',
      scroll: true,
      bodyStyle: pageBackground(tab),
      items: [
        ...(isKnown ? [] : [this.modeToggle()]),
        this.heading,
        name,
        phone,
        new TextField({
          name: 'user_email',
          type: 'email',
          label: text('label|email'),
          placeholder: localiseText.getText(`tab-account-details|hint|${localiseTextData.exampleEmail}`),
          autocomplete: 'email',
        }),
        password,
        repeated,
        this.address,
        this.mainButton,
        forgotten,
        ...(isKnown ? this.waysOut() : []),
      ],
    })
    this.panel = this.form
    // The checkout may have changed the address.
    this.panel.on('show', () => this.showAddress()).on('hide', () => this.leave())
    makeRoomForTyping(this.form)
    accountDetails.account_form = this.form
    this.load()
    this.setMode(this.submissionType)
  }

  /** Shows what is stored of the user. What somebody has typed meanwhile stays. */
  load(): void {
    this.showAddress()
    const before = this.saved as Record<string, string | null>
    const stored = userProfile.formValues()
    this.saved = stored as unknown as DetailsValues
    for (const field of this.form.getFields()) {
      const isTyped = field.getValue() !== (before[field.name] ?? '')
      if (!isTyped) field.setValue(stored[field.name as keyof typeof stored] ?? '')
    }
  }

  /** Sends the form. A silent one goes only when something has changed, and waits for a connection. */
  async submit(isSilent = false): Promise<void> {
    closeKeyboard()
    const values = this.values()
    if (!this.isValid(isSilent)) return
    // Whoever leaves what was refused as it is knows of it.
    const isTold = this.refused === JSON.stringify(values)
    // Half an e-mail address left behind is no new login name.
    if (isSilent && !/@.+\../.test(values.user_email)) values.user_email = this.saved.user_email ?? ''
    if (isSilent && (isTold || !details.hasChanged(values, this.saved))) {
      void unsentDetails.send({ isTold })
      return
    }
    if (this.submissionType === 'update') await this.update(values, isSilent)
    else if (this.submissionType === 'create') await this.send(values, isSilent)
    else {
      details.keep(this.submissionType, values)
      await logIn(values)
    }
  }

  /** Sends what has changed with all else that is known: more than the form, perhaps. The page may have closed by then. */
  private async update(typed: DetailsValues, isSilent: boolean): Promise<void> {
    const edited = details.changes(typed, this.saved)
    unsentDetails.keep(edited)
    this.saved = { ...this.saved, ...edited }
    const { user_password, user_repassword } = typed
    const values = () => ({ ...unsentDetails.current(), user_password, user_repassword })
    // Pages that open meanwhile show what was typed.
    details.keep(this.submissionType, values())
    // Nobody keeps a password for later.
    if (isSilent && user_password === '') {
      await unsentDetails.send()
      return
    }
    const { changes } = person
    // All else goes along, and may have been changed on another phone.
    await userProfile.fetchDetails({ showMask: !isSilent, isContactOnly: true })
    if (changes !== person.changes) return
    await this.send(values(), isSilent)
  }

  isValid(isSilent = false): boolean {
    const values = this.values()
    const problem = details.problemWith(this.submissionType, values)
    if (problem && !isSilent) alerts.alert(...problem)
    return !problem
  }

  setMode(mode: DetailsMode): void {
    const isLogin = mode === 'login'
    this.submissionType = mode
    for (const part of this.parts.account) part.setHidden(isLogin)
    for (const part of this.parts.login) part.setHidden(!isLogin)
    const title = text(isLogin ? 'title|account login' : 'title|account details')
    this.heading.setContent(html`<h2 class="account_heading">${title}</h2>`)
    const names = { create: 'create account', login: 'login', update: 'save' }
    this.mainButton.setText(text(`button|${names[mode]}`))
    this.question.setContent(sentence(isLogin ? "don't have an account?" : 'already have an account?'))
    this.toggle.setText(text(isLogin ? 'toggle|button|sign up' : 'toggle|button|login'))
  }

  forgottenPassword(): void {
    void new ForgottenPassword({ form: this.form }).requestForgottenPassword()
  }

  logOut(): void {
    logOut({ stays: true })
  }

  /** Two passwords that are the same are green, a repeated one that differs is red. */
  markPasswords(): void {
    const [password, repeated] = this.passwords
    const [first, second] = [password.getValue(), repeated.getValue()]
    if (Boolean(first) !== Boolean(second)) return
    const isSame = first !== '' && first === second
    for (const field of this.passwords) field.el.classList.toggle('correct-pass', isSame)
    repeated.el.classList.toggle('incorrect-pass', first !== second)
  }

  private values(): DetailsValues {
    return this.form.getValues() as unknown as DetailsValues
  }

  /** Saves what the user has changed. Another user's page must not see it, nor a form that was made to log in. */
  private leave(): void {
    const isOwn = this.submissionType === 'update' && this.userId === userSession.getUserId()
    if (isOwn) void this.submit(true)
  }

  private async send(values: SentValues, isSilent: boolean): Promise<void> {
    const record = details.keep(this.submissionType, values)
    const { changes } = person
    await userSession.refreshAccessToken()
    if (changes !== person.changes) return
    const url = `${settings.serviceURL}userActions.php`
    const form = { ...record, authString: userSession.getAuthString() }
    const msg = this.submissionType === 'update' ? 'Saving...' : 'Submitting..'
    const reply = await (isSilent ? request(url, { form }) : waitingRequest(url, { form }, msg))
    const json = jsonOf(reply)
    const answer = isRecord(json) ? json : {}
    const isAccepted = answer.status === 'success'
    if (isAccepted) unsentDetails.forget(String(this.userId), values)
    if (changes !== person.changes) return
    if (!isAccepted) {
      if (reply.ended === 'answer') {
        this.refused = JSON.stringify(this.values())
        tellRefusal(answer)
      } else alerts.alertConnectionError(212)
      return
    }
    for (const field of this.passwords) field.setValue('')
    this.markPasswords()
    if (this.submissionType === 'create') {
      // The account is there: whatever becomes of this login, it must not be created again.
      this.setMode('login')
      await logIn(values)
    } else takeOver(answer)
  }

  private modeToggle(): Item {
    return { cls: 'loginOrSignup', items: [this.question, this.toggle] }
  }

  private showAddress(): void {
    const edit = () => void userAddresses.showDeliveryAddressPicker({ callback: () => this.showAddress() })
    this.address.setContent(html`
      <h2 class="account_heading">${text('title|address')}</h2>
      <button type="button" class="form_addressSearchButton form_rowButton" @click=${edit}>
        <span id="account-address-label">
          ${userAddresses.getPrimaryAddressString() || text('button|no address set')}
        </span>
        <span class="account_hint">${text('button|tap to edit')}</span>
      </button>
    `)
  }

  private waysOut(): Item[] {
    const logOut = button.createConfig({
      cls: 'inverse',
      text: text('button|logout'),
      handler: () => this.logOut(),
    })
    const remove = button.createConfig({
      cls: 'inverse',
      text: text('button|delete account'),
      handler: () => void requestAccountDeletion.showConfirmation(),
    })
    // Where it is listed, the more list has the logout.
    return logoutEntry.isListed() ? [remove] : [logOut, remove]
  }
}

/** The details form, under the names by which patches find it. */
export const accountDetails = {
  UserDetailWidget,
  /** The one built last. */
  account_form: undefined as Form | undefined,
}

async function logIn({ user_email: username = '', user_password: password }: SentValues): Promise<void> {
  await userSession.doLogin(
    { username, password },
    {
      onLoginSuccess: () => calls.resetAccountPages?.(),
      onLoginFailure: () => alerts.alertNotice('Invalid login details.'),
      onLoginError: () =>
        alerts.alertSorry('Could not complete the login at this time. Please try again later.'),
    },
  )
}
