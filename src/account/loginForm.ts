import { html } from 'lit-html'
import { TextField } from '../screen/fields.ts'
import { Component, Toolbar, type Description, type Item, type PanelConfig } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { localiseText, type TextOptions } from '../ui/localiseText.ts'

/** The ways that a login offers: each is there only when it has something to do. */
interface LoginWays {
  back?: (() => void) | undefined
  password?: { submit: () => void; register?: (() => void) | undefined; forgotten: () => void } | undefined
  /** The business's own system. */
  integration?: (() => void) | undefined
  facebook?: (() => void) | undefined
  apple?: (() => void) | undefined
  disclaimer?: (() => void) | undefined
}

const white = 'button submitButton white'

/** What the login looks like. */
export function loginForm(ways: LoginWays): PanelConfig {
  const { back, password, disclaimer } = ways
  const outside = outsideWays(ways)
  if (password && outside.length > 0) {
    const or = loginText('locked-login|title|or', 'upper')
    outside.unshift(new Component({ cls: 'loginSeparator', content: `- ${or} -` }))
  }
  return {
    id: 'loginform',
    cls: 'darkForm',
    scroll: true,
    dockedItems: back ? [header(back)] : [],
    items: [
      ...(password ? passwordFields(password) : []),
      ...(outside.length > 0 ? [{ id: 'external-login', items: outside }] : []),
      ...(disclaimer ? [{ id: 'disclaimer-link', items: [disclaimerButton(disclaimer)] }] : []),
    ],
  }
}

export function loginText(key: string, letters: TextOptions['case'] = 'title'): string {
  return localiseText.getText(key, { case: letters })
}

function header(handler: () => void): Toolbar {
  const back = button.createBackConfig({ cls: 'white', preventBurgerButton: true, handler })
  return new Toolbar({ cls: 'loginHeaderBar', items: [back] })
}

function passwordFields({ submit, register, forgotten }: NonNullable<LoginWays['password']>): Item[] {
  const username = new TextField({
    id: 'unameid',
    name: 'username',
    label: loginText('locked-login|label|username'),
    autocomplete: 'username',
  })
  username.control.setAttribute('autocapitalize', 'off')
  const password = new TextField({
    id: 'passwordid',
    name: 'password',
    type: 'password',
    label: loginText('locked-login|label|password'),
    autocomplete: 'current-password',
  })
  return [
    new Component({ content: html`<h1 class="loginTitle">${loginText('locked-login|title|login')}</h1>` }),
    { cls: 'loginFields', items: [username, password] },
    new Component({ cls: 'loginErrorText' }),
    textButton('tab-account-details|button|login', white, submit),
    ...(register ? [textButton('locked-login|button|create an account', white, register)] : []),
    textButton('locked-login|button|forgotten your password?', 'ForgottenPasswordButton', forgotten),
  ]
}

function outsideWays({ integration, facebook, apple }: LoginWays): Item[] {
  const ways: Item[] = []
  if (integration) ways.push(textButton('locked-login|button|login with CRM', white, integration))
  if (facebook) {
    ways.push(textButton('locked-login|button|login with facebook', 'login-with-button facebook', facebook))
  }
  if (apple) ways.push(textButton('locked-login|button|login with apple', 'login-with-button apple', apple))
  return ways
}

function disclaimerButton(show: () => void): Description {
  return textButton('locked-login|button|show disclaimer', 'secondaryActionButton', show)
}

function textButton(key: string, cls: string, handler: () => void): Description {
  return { xtype: 'button', cls, text: loginText(key), handler }
}
