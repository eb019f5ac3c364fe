import { html } from 'lit-html'
import { initTasks } from '../../core/initTasks.ts'
import { hashParams } from '../../core/tools/hashParams.ts'
import type { Tab } from '../../core/types.ts'
import { scanOnTap, scanText } from '../../loyalty/index.ts'
import { Button, Component, Form, TextField, type Item, type Panel } from '../../screen/index.ts'
import { pageBackground } from '../../shell/page.ts'
import { showMore } from '../../shell/showMore.ts'
import { button } from '../../ui/button.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { submitButton } from '../../ui/submitButton.ts'
import { loginLinks } from './loginLinks.ts'
import { logins } from './logins.ts'

const scanFailure =
  'Scan failed, please try again. [newline] Please make sure you have allowed camera access. [newline]'

/** The tab in which the preview player opens other apps. */
export const switcherTab = {
  /** The form of the login, as it was built last. */
  app_change_panel: undefined as Form | undefined,

  /** The card of a tab on the bar; with `more`, a page over the current screen. */
  createChangePanel(_name: string, title: string, tab: Tab, more = false): Panel {
    const form = (switcherTab.app_change_panel = loginForm(title, tab, more))
    initTasks.runAfter({ ref: 'sessionLogin', fn: logInFromAddress })
    if (!more) return form
    return showMore(
      { title, layout: 'fit', scroll: false, items: [form] },
      { tab, widgetId: 'app_change_panel' },
    )
  },
}

function loginForm(title: string, tab: Tab, isPage: boolean): Form {
  const name = new TextField({ name: 'AppCode', label: 'Username:', autocomplete: 'username' })
  name.control.setAttribute('autocapitalize', 'off')
  const password = new TextField({
    name: 'Password',
    label: 'Password:',
    type: 'password',
    autocomplete: 'current-password',
  })
  const description = new Component({
    id: 'changer_welcome',
    content: ownerHtml(tab.changer_description as string | undefined),
  })
  const form = new Form({
    id: 'app_change_panel_id',
    title: isPage ? undefined : title,
    scroll: true,
    bodyStyle: pageBackground(tab),
    items: [description, name, password],
  })
  form.add(submitButton({ text: 'Login', form, send: () => logins.onAppload() }))
  for (const item of scanButtons(tab)) form.add(item)
  return form
}

function scanButtons({ hideQRCode: isHidden }: Tab): Item[] {
  if (isHidden == null || Number(isHidden) === 1) return []
  const content = html`<span>Scan QR</span><span class="webkit_textMask"></span>`
  const scanner = new Button(button.createConfig({ text: '', html: content, cls: 'scan_login' }))
  const scan = () => scanText((text) => loginLinks.follow(text), scanFailure)
  return [scanOnTap(scanner, scan)]
}

/** A link may bring a login that works once: it must not stay in the address. */
function logInFromAddress(): void {
  const login = hashParams.getParam('crm')
  if (login === null) return
  hashParams.removeParam('crm')
  const [appcode = '', token = '', ...more] = login.split('|').map((part) => part.trim())
  if (login.includes('|') && more.length === 0) void logins.sessionLogin(appcode, token)
}
