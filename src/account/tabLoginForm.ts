import { html } from 'lit-html'
import { calls } from '../core/calls.ts'
import { isRecord } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { own } from '../core/own.ts'
import { person } from '../core/person.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { jsonOf, type Reply } from '../core/request.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { closeKeyboard, Form, TextField } from '../screen/fields.ts'
import { classes, Component, Toolbar } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { leaveForHome } from './tabLogin.ts'

interface Login {
  username: string
  password: string
}

/** What a tab says of its service. */
interface LoginApi {
  url: string
  params: Record<string, { type?: unknown; value?: unknown }>
}

/** Tabs further right are not chosen again after the login. */
const lastPosition = 4
const notNow = 'Login could not be completed, please try again later.'
const noConnection = 'Login could not be completed, please ensure you have a data connetion and try again.'

/** Covers the app with the login until the user is known to the tab's service, or goes elsewhere. */
export function openTabLogin(tab: Tab, type: string, position?: number): void {
  const username = new TextField({ name: 'username', label: 'Username', autocomplete: 'username' })
  username.control.setAttribute('autocapitalize', 'off')
  const password = new TextField({
    name: 'password',
    type: 'password',
    label: 'Password',
    autocomplete: 'current-password',
  })
  const error = new Component({ cls: 'loginErrorText', content: '' })

  const logIn = async () => {
    closeKeyboard()
    error.setContent('')
    const login = { username: username.getValue(), password: password.getValue() }
    const problem = await refusalOf(tab.login_api, login)
    if (form.destroyed) return
    if (problem) {
      error.setContent(problem)
      return
    }
    keep(login)
    form.hide(slideOut)
    if (position !== undefined && position <= lastPosition) state.mainApp?.setActiveItem(position)
    loadTraining(type)
  }
  const cancel = () => {
    form.hide(slideOut)
    leaveForHome()
  }

  const { business_name: title = '', login_text: text = '' } = state.json_AboutInfo ?? {}
  const form = new Form({
    id: 'loginAPIform',
    // The login has the colours of a page, but lies above the tab bar, too.
    cls: `tabLogin ${classes.fullscreen}`,
    floating: true,
    modal: true,
    destroyOnHide: true,
    scroll: true,
    label: title || 'Login',
    dockedItems: [new Toolbar({ cls: 'header_bar', title })],
    items: [
      new Component({ cls: 'tabLoginText', content: html`<h2>${text}</h2>` }),
      username,
      password,
      error,
      button.createConfig({ text: 'Login', handler: () => void logIn() }),
      button.createConfig({ text: 'Cancel', cls: 'inverse', handler: cancel }),
    ],
  })
  form.cancel = cancel
  if (state.login_formWithAPI) state.login_formWithAPI.destroy()
  state.login_formWithAPI = form
  form.show({ type: 'slide', direction: 'up', duration: 600 })
}

const slideOut = { type: 'slide', direction: 'down', duration: 300 } as const

/** Asks the service; nothing when it lets the user in. */
async function refusalOf(description: unknown, login: Login): Promise<string | undefined> {
  const api = readJson(description)
  if (!isRecord(api) || typeof api.url !== 'string') return notNow
  const form = fieldsFor(api as unknown as LoginApi, login)
  return refusalIn(await waitingRequest(api.url, { form }, ''))
}

function fieldsFor({ params }: LoginApi, { username, password }: Login): Record<string, unknown> {
  const typed: Record<string, unknown> = { user: username, pass: password }
  return Object.fromEntries(
    Object.entries(params ?? {}).map(([name, { type, value }]) => [
      name,
      type === 'field' ? (own(typed, String(value)) ?? value) : value,
    ]),
  )
}

/** The services of tabs say "success" in any way but "false" when they accept a login. */
function refusalIn(reply: Reply): string | undefined {
  if (reply.ended !== 'answer') return noConnection
  const answer = jsonOf(reply)
  if (isRecord(answer) && 'success' in answer && String(answer.success) !== 'false') return undefined
  return `Login Error: ${isRecord(answer) && answer.message ? String(answer.message) : notNow}`
}

/** The tab's requests carry the login from now on. */
function keep({ username, password }: Login): void {
  local.keep('login_user', username)
  local.keep('userLoggedIn', '1')
  void protectedStore.setItem('login_password', password)
  person.changed()
  calls.addLogoutButton?.()
}

/** Both read their data with this login, whichever of them has asked for it. */
function loadTraining(type: string): void {
  if (type !== 'mrw_training' && type !== 'mrw_fooddiary') return
  calls.getMRWFoodDiaryData?.(1)
  calls.getTrainingJSON?.(1)
}
