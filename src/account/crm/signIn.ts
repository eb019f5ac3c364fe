import { html } from 'lit-html'
import { isRecord } from '../../core/isRecord.ts'
import { local } from '../../core/local.ts'
import { own } from '../../core/own.ts'
import { jsonOf } from '../../core/request.ts'
import { crmIntegrationCache } from '../../core/serverCaches.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { closeKeyboard, Form, TextField, type TextFieldConfig } from '../../screen/fields.ts'
import { Component, Panel, type Description, type Item } from '../../screen/index.ts'
import { userSession } from '../../services/session.ts'
import { userProfile } from '../../services/userProfile.ts'
import { toast } from '../../ui/toast.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import { crmIntegrations, type CrmIntegration, type VerificationField } from './integrations.ts'
import { verify } from './verification.ts'

export interface CrmSignInOptions {
  /** Which of the connected systems is asked; the first one unless given. */
  integrationAppId?: string | number | undefined
  /** Runs when the business has recognised the user. The sign-in doesn't close itself. */
  verificationCallback?: (() => void) | undefined
  showDisclaimer?: boolean | undefined
  disclaimerFn?: (() => void) | undefined
}

const refusals: Record<string, string> = {
  no_external_user: 'There is no user registered with those credentials.',
  could_not_send_code: 'There was an error sending the PIN, please try again.',
}
const noConnection = 'Please ensure you have an internet connection and try again.'

/** Lets users prove that they are customers of the business: it sends a PIN to the address or number that it knows. */
export class CrmSignIn {
  /** Holds one step at a time. */
  readonly panel = new Panel({ cls: 'userIntegrationWrapper', layout: 'fit' })
  private readonly options: CrmSignInOptions
  private readonly integration: CrmIntegration | undefined

  constructor(options: CrmSignInOptions = {}) {
    this.options = options
    const all = crmIntegrations()
    this.integration = all.find((one) => one.integration_app_id === options.integrationAppId) ?? all[0]
    this.askWhoItIs()
  }

  private askWhoItIs(): void {
    const { integration } = this
    const { showDisclaimer, disclaimerFn } = this.options
    const heading = `${state.json_AboutInfo?.business_name ?? ''} will send you a one time message to verify your details.`
    const fields = integration?.verification_fields.fields.map(inputFor) ?? []
    const form = this.show(heading, fields, [
      ...(integration ? [mainButton('Get PIN', () => void this.requestPin(integration, form))] : []),
      ...(showDisclaimer ? [secondButton('Show Disclaimer', () => disclaimerFn?.())] : []),
    ])
    void fillWithLinkData(form)
  }

  private async requestPin(integration: CrmIntegration, form: Form): Promise<void> {
    closeKeyboard()
    const { values: userData, problem } = verify(integration, form.getValues() as Record<string, string>)
    if (!userData) {
      if (problem) tell(problem)
      return
    }
    const answer = await ask('sendVerificationCode', {
      userData,
      integrationAppId: integration.integration_app_id,
    })
    if (this.panel.destroyed) return
    if (answer?.success === true) {
      tell('Your PIN has been sent.')
      this.askForPin(integration)
    } else tell(own(refusals, String(answer?.error)) ?? noConnection)
  }

  private askForPin(integration: CrmIntegration): void {
    const pin = textInput({ name: 'code', label: 'PIN', autocomplete: 'one-time-code' })
    this.show(
      'Please enter the PIN you received below.',
      [pin],
      [
        mainButton('Verify PIN', () => void this.checkPin(integration, pin.getValue())),
        secondButton('Resend PIN', () => this.askWhoItIs()),
      ],
    )
  }

  private async checkPin(integration: CrmIntegration, code: string): Promise<void> {
    closeKeyboard()
    if (!code) {
      tell('Please enter your PIN.')
      return
    }
    const answer = await ask('validateVerificationCode', {
      code,
      integrationAppId: integration.integration_app_id,
      ...(userSession.isLoggedIn()
        ? { user_id: userSession.getUserId() }
        : { device_id: local.getItem('deviceToken') ?? '' }),
    })
    if (this.panel.destroyed) return
    if (!answer) tell(noConnection)
    else if (!answer.success) tell('There was an issue verifying the account, please try again.')
    else {
      if (!userSession.isLoggedIn()) logIn(answer.success)
      tell('Thanks! Your details have been verified.')
      this.options.verificationCallback?.()
    }
  }

  private show(heading: string, fields: readonly Item[], buttons: readonly Item[]): Form {
    const form = new Form({
      cls: 'darkForm',
      scroll: true,
      items: [
        new Component({ cls: 'crmHeading', content: html`<h2>${heading}</h2>` }),
        { cls: 'loginFields', items: [...fields] },
        ...buttons,
      ],
    })
    this.panel.removeAll()
    this.panel.add(form)
    return form
  }
}

/** Starts a session for the customer, old or new, whom the server has found. There are no tokens. */
function logIn(found: unknown): void {
  const user = isRecord(found) && (found.newUser || found.existingUser)
  if (!isRecord(user)) return
  const { id, email, fullname } = user as { id?: string; email?: string | null; fullname?: string | null }
  userSession.setSession({ userId: id, userAccessToken: settings.crmLimitedSessionMarker })
  void userProfile.refresh()
  for (const key of ['user_username', 'user_email']) local.keep(key, email ?? '')
  local.keep('user_fullname', fullname ?? '')
}

/** Nothing when no answer came. */
async function ask(name: string, fields: object): Promise<Record<string, unknown> | undefined> {
  const form = { appcode: settings.appcode, ...fields }
  const answer = jsonOf(
    await waitingRequest(`${settings.serviceURL}crmIntegration/${name}.php`, { form }, ''),
  )
  return isRecord(answer) ? answer : undefined
}

/** The builder's page may have named the customer already. */
async function fillWithLinkData(form: Form): Promise<void> {
  const data = await crmIntegrationCache.getData()
  const linkData = isRecord(data) && data.linkData
  if (!isRecord(linkData) || form.destroyed) return
  for (const field of form.getFields()) {
    const value = linkData[field.name]
    if (value != null && field.getValue() === '') field.setValue(String(value))
  }
}

function inputFor({ id, name, type }: VerificationField): TextField {
  const kinds: Record<string, TextFieldConfig['type']> = { number: 'number', email: 'email', tel: 'tel' }
  return textInput({ name: id, label: name, type: kinds[type] })
}

function textInput(config: TextFieldConfig): TextField {
  const field = new TextField(config)
  field.control.setAttribute('autocapitalize', 'off')
  return field
}

function mainButton(text: string, handler: () => void): Description {
  return { xtype: 'button', cls: 'button submitButton white', text, handler }
}

function secondButton(text: string, handler: () => void): Description {
  return { xtype: 'button', cls: 'secondaryActionButton', text, handler }
}

function tell(text: string): void {
  toast.af_notify({ text })
}
