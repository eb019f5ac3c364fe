import { html, type TemplateResult } from 'lit-html'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel, type Item, type PanelConfig } from '../screen/index.ts'
import { browser, type BrowserMode, type BrowserOpenOptions } from '../services/browser.ts'
import { isForPhoneApp, pageAddress } from '../services/pageAddress.ts'
import { userSession } from '../services/session.ts'
import { externalLinks } from '../services/webPages.ts'
import { dispatch, leaveNobodyStranded } from '../shell/dispatch.ts'
import { lock } from '../shell/lock.ts'
import { childPanels, closePage, createPage } from '../shell/page.ts'
import { tabSwitch } from '../shell/tabSwitch.ts'
import { button } from '../ui/button.ts'
import { localiseText } from '../ui/localiseText.ts'

/** Inside the tab, over the whole app, or outside it. */
type Mode = 'inline' | 'overlay' | 'external'

interface WebPageOptions {
  tab: Tab
  isMainTab?: boolean | undefined
}

const modes: readonly Mode[] = ['inline', 'overlay', 'external']

/** A web page as a tab. In the native shell the in-app browser lies over an empty panel. */
class WebviewWidget {
  readonly title: string
  readonly tab: Tab
  url = ''
  /** For whom the address was made. */
  private madeFor = ''
  readonly isMainTab: boolean
  panel?: Panel

  constructor(title: string, { tab, isMainTab = false }: WebPageOptions) {
    this.title = title
    this.tab = tab
    this.isMainTab = isMainTab
    this.followUser()
  }

  /** Makes the address for whoever is at the phone now. False when it is for them already. */
  followUser(): boolean {
    const given = (this.tab.url ?? '').trim()
    // A frame would look for "www.example.com" beside the player.
    const url = /^(\w+:|\/|$)/.test(given) ? given : `http://${given}`
    // The address of a new user comes a moment after the login. Not every page asks for it.
    const asksForEmail = platformInfo.isNative() || /appUserEmail|allHeaderVars/.test(url)
    const user = `${person.changes} ${asksForEmail ? local.getItem('user_email') : ''}`
    if (this.madeFor === user) return false
    this.madeFor = user
    // The shell tells the page in headers who the user is.
    this.url = platformInfo.isNative() ? url : pageAddress.appHeaders({ url })
    return true
  }

  getUrl(): string {
    return this.url
  }

  getMode(): Mode {
    if (isForPhoneApp(this.url)) return 'external'
    return platformInfo.isNative() ? this.getModeNative() : this.getModeWebapp()
  }

  /** On the bar nothing may lie over the whole app: it could not be left by another tab. */
  getModeNative(): Mode {
    const mode = modes.find((one) => `_${one}` === this.tab.browserType) ?? 'inline'
    return mode === 'overlay' && this.isMainTab ? 'external' : mode
  }

  getModeWebapp(): Mode {
    const mode = modes.find((one) => one === this.tab.mode_webapp) ?? 'external'
    return pageAddress.canDisplayInApp(this.url) ? mode : 'external'
  }

  open(options: BrowserOpenOptions = {}): void {
    const mode: BrowserMode = `_${this.getMode()}`
    browser.open({ tab: this.tab, url: this.url, mode, ...options })
  }

  page(): PanelConfig {
    return {
      title: this.title,
      cls: 'page webview-widget',
      layout: 'fit',
      scroll: false,
      items: [this.content()],
    }
  }

  content(): Item {
    // Below an overlay, the link is there for those who have closed that.
    if (this.getMode() !== 'inline') return this.linkPanel()
    if (platformInfo.isNative()) return { cls: 'native x-light' }
    return {
      cls: 'webview_frame',
      content: html`<iframe src=${pageAddress.refactorUrl(this.url)} title=${this.title}></iframe>`,
    }
  }

  /** Leads to the page outside the app. */
  private linkPanel(): Item {
    const text = localiseText.getText('tab-webview|button|open in browser', { case: 'title' })
    const open = () => this.open({ mode: '_external', external_page_prompt: false })
    const opener: Item = platformInfo.isWebappInstalled()
      ? { xtype: 'component', content: this.plainLink(text) }
      : button.createConfig({ text, cls: 'webview_open', handler: open })
    return {
      cls: 'webview_link x-light',
      items: [{ xtype: 'component', cls: 'webapp_external_link_image' }, opener],
    }
  }

  /** An app on the home screen can't open windows by a script. */
  private plainLink(text: string): TemplateResult {
    const look = `x-button button button-${button.global.toString()}`
    return html`<a
      class="webapp_external_webview_link webview_open ${look}"
      href=${this.url}
      target="_blank"
      rel="noopener"
      @click=${() => externalLinks.allowReturn()}
      >${text}</a
    >`
  }
}

export const webPage = {
  WebviewWidget,

  /** Builds a card of the bar, or opens the page. False when it opens outside the app's panels. */
  createWebviewWidget(title: string, options: WebPageOptions): Panel | false {
    const widget = new webPage.WebviewWidget(title, options)
    if (options.isMainTab) return keep(widget, createCard(widget))
    if (widget.getMode() === 'inline') return keep(widget, openChild(widget))
    if (lock.needsLogin(options.tab)) return placeholder(widget)
    widget.open()
    return false
  },
}

/** Those whose panels are there, each with what loads its page anew for another user. */
const pages = new Map<Panel, () => void>()

/** Web pages know who is at the phone: those on show load at once, others when they are next looked at. */
export function updateWebPages(): void {
  for (const [panel, update] of pages) if (panel.isVisible()) update()
}

function keep(widget: WebviewWidget, panel: Panel): Panel {
  widget.panel = panel
  const update = () => {
    if (!widget.followUser()) return
    panel.removeAll()
    panel.add(widget.content())
    // Another page may lie over the app by now.
    const isOwn = platformInfo.isNative() && browser.isOpen && browser.mode === '_inline'
    if (isOwn && panel.isVisible() && widget.getMode() === 'inline') widget.open({ open_animation: 'none' })
  }
  pages.set(panel, update)
  panel.on('beforeshow', update).on('destroy', () => pages.delete(panel))
  dispatch.recycleWidget(`${widget.title}WebviewWidget`, widget)
  return panel
}

function createCard(widget: WebviewWidget): Panel {
  const card = new Panel(widget.page())
  const isNative = platformInfo.isNative()
  const mode = widget.getMode()
  // Who is logged in goes from page to page without closing the one before, and this one doesn't take its place.
  if (isNative && mode === 'external') card.on('beforeshow', closeInlinePage)
  // A page outside the app opens only by its button, and a frame is in the card itself.
  if (mode === 'external' || (mode === 'inline' && !isNative)) return card
  if (isNative) card.on('beforeshow', () => widget.open({ open_animation: cardAnimation() }))
  // The switch to a locked tab closes the page right after this event.
  return card.on('activate', () => void setTimeout(() => openOnCard(widget, card)))
}

function closeInlinePage(): void {
  if (browser.isOpen && browser.mode === '_inline') browser.close({ close_animation: 'none' })
}

/** The page slides in with its card. */
function cardAnimation(): BrowserOpenOptions['open_animation'] {
  if (!state.json_AppearanceInfo?.tabbar_animation) return 'none'
  const { newcard, oldcard } = state.app.tabs ?? {}
  return (newcard?.index ?? 0) > (oldcard?.index ?? 0) ? 'slide_left' : 'slide_right'
}

function openOnCard(widget: WebviewWidget, card: Panel): void {
  const isOpen = platformInfo.isNative() && browser.isOpen
  if (!card.isVisible() || isOpen || isBehindLogin(widget.tab)) return
  widget.open({ open_animation: 'none' })
  if (widget.tab.childbrowser === 'true' && browser.mode === '_overlay') tabSwitch.returnToFirstCard(card)
}

/** The login screen must not lie under the page. */
function isBehindLogin(tab: Tab): boolean {
  if (userSession.isLoggedIn()) return false
  const isClosed = (one: Tab | undefined) => String(one?.tab_locked) === '1'
  return state.main_locked || isClosed(state.app.tabs?.homeTab) || (isClosed(tab) && isHome(tab))
}

function isHome({ tabpos }: Tab): boolean {
  return tabpos?.isHomeTab ?? false
}

function openChild(widget: WebviewWidget): Panel {
  const { tab } = widget
  const animation_speed = (state.app.appearance?.slideAnimationSpeed ?? 250) + 300
  const close = () => {
    if (platformInfo.isNative() && browser.isOpen) browser.close({ animation_speed })
  }
  const page = createPage({
    ...widget.page(),
    tab,
    back: button.createBackConfig({
      tab_json: tab,
      handler() {
        childPanels.handleBackButtonTap(page)
        // As the side menu's button it leaves the panel there, and the page would lie over the menu.
        close()
      },
    }),
  })
  if (platformInfo.isNative()) followPanel(page, () => widget.open({ animation_speed }), close)
  childPanels.showMorePanel(page)
  return page
}

/** Keeps the in-app browser over its panel, and nowhere else. */
function followPanel(page: Panel, open: () => void, close: () => void): void {
  const openAgain = () => {
    if (!browser.isOpen) open()
  }
  page.on('beforeshow', open).on('beforehide', close).on('unlock', openAgain)
  // The side menu or a login has closed; it is still on its way.
  page.on('reshow', () => void setTimeout(() => page.shown && openAgain()))
}

/** Stands for a locked page that will have no panel, until the user has logged in. */
function placeholder(widget: WebviewWidget): Panel {
  const panel = new Panel({ hidden: true })
  return panel.on('unlock', () => {
    closePage(panel)
    panel.destroy()
    widget.open()
    leaveNobodyStranded()
  })
}
