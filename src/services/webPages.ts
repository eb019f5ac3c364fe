import { html } from 'lit-html'
import { onPhone, phone, type ChildBrowser } from '../bridge/phone.ts'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { hostModule } from '../core/publish.ts'
import { simulatorWarning } from './simulator.ts'
import { state } from '../core/state.ts'
import { messageBox } from '../screen/messageBox.ts'
import { localiseText, type TextOptions } from '../ui/localiseText.ts'
import { browser, type BrowserMode, type BrowserOpenOptions } from './browser.ts'
import { childbrowser } from './childBrowser.ts'
import { isAudio, isForPhoneApp, pageAddress } from './pageAddress.ts'

/** What the child browser gets. */
interface PageOptions extends BrowserOpenOptions {
  mode: BrowserMode
  headers: Record<string, string>
}

/** The page that was opened last. */
let lastOpened: BrowserOpenOptions | undefined

/** What `browser.open` does. */
export function openWebPage(given: BrowserOpenOptions): true | undefined {
  const isNative = platformInfo.isNative()
  const isAndroid = platformInfo.isDeviceOs(platformInfo.ANDROID)
  const isOutside = given.isOutside || pageAddress.isOutside(given.url ?? '')
  const options = withDefaults({ ...given, isOutside }, isNative)
  browser.mode = options.mode
  lastOpened = given
  if (isNative && !state.app_ready) {
    // The phone's browser comes later, and opens the page unless the user has left it by then.
    browser.isOpen = true
    onPhone('deviceready', () => {
      if (browser.isOpen && lastOpened === given) openWebPage(given)
    })
    return undefined
  }
  // The same function again is no second listener.
  if (platformInfo.isWebApp()) window.addEventListener('message', receive)

  let url = given.url?.trim() || 'false'
  const hasAddress = url !== 'false'
  if (hasAddress && !/^https?:/i.test(url) && !isForPhoneApp(url)) url = `http://${url}`
  if (!isNative && !isOutside) url = pageAddress.appHeaders({ url })
  url = pageAddress.refactorUrl(url)
  if (isNative && isAndroid && isAudio(url) && calls.openSoundFile) {
    calls.openSoundFile({ url })
    return true
  }
  url = url.replaceAll(' ', '%20')

  try {
    browser.childBrowser ??= findChildBrowser(isNative)
    if (!isAndroid && isAudio(url) && calls.showPlayer) {
      calls.showPlayer(url)
      return true
    }
    // The page before has closed, though the shell has yet to tell: its hooks run before those of the next one come.
    if (isNative && !browser.isOpen && Date.now() < browser.closingUntil) childbrowser._onClose()
    setHooks(given)
    if (hasAddress) browser.currentURL = url
    // Only the native shell has a page to show again.
    if (hasAddress || isNative) webPages.showWebPage(url, options)
    browser.isOpen = true
  } catch (error) {
    // The query may hold the user's access token.
    console.warn('This action is not supported on this device.', url.split('?')[0], error)
    simulatorWarning.show({ origin: given.origin ?? simulatorWarning.NATIVE_BROWSER })
    given.onClose?.()
  }
  return undefined
}

/** How the in-app browser shows a page; members of `browser` for code outside. */
export const webPages = {
  showWebPage(url: string, options: PageOptions): void {
    if (options.mode === '_external') webPages.showExternalWebPage(url, options)
    else browser.childBrowser?.showWebPage(url, options)
  },

  /** Asks first, unless the options say otherwise. */
  showExternalWebPage(url: string, options: PageOptions): void {
    const isNative = platformInfo.isNative()
    const show = () => {
      if (!isNative) externalLinks.allowReturn()
      browser.childBrowser?.showWebPage(url, options)
    }
    if (options.external_page_prompt === false) {
      show()
      return
    }
    const ok = promptText('button|ok', 'upper')
    // The whole button opens the page. A link that could be reached by itself would confuse screen readers.
    const link = html`<a
      class="webapp_external_webview_link"
      href=${url}
      target="_blank"
      rel="noopener"
      inert
      @click=${(event: Event) => event.preventDefault()}
      >${ok}</a
    >`
    messageBox.show({
      title: promptText('title|open in browser', 'title'),
      message: promptText('text|this will open in your browser, would you like to continue?', 'sentence'),
      buttons: [
        { text: promptText('button|cancel', 'title'), itemId: 'cancel' },
        {
          itemId: 'yes',
          cls: 'open_webapp_tab',
          ...(isNative ? { text: ok } : { text: '', html: link, label: ok }),
        },
      ],
      callback: (answer) => {
        if (answer === 'yes') show()
      },
    })
  },

  /** A page in the web app's overlay tells where it is. */
  receivedMessage({ source, data }: MessageEvent): void {
    const frame = childbrowser.overlay_panel?.el.querySelector('iframe')
    const message = data as { event?: unknown; url?: unknown } | null | undefined
    if (!frame || source !== frame.contentWindow) return
    if (message?.event === 'browserLocationChange' && typeof message.url === 'string') {
      childbrowser._onLocationChange(message.url)
    }
  },
}

/** What links that leave the web app call. */
export const externalLinks = {
  /** Asks the hosting page not to load the app anew when the user comes back within five minutes. */
  allowReturn(): void {
    hostModule<{ startAppFocusChangeAllowance?(options: { seconds: number }): void }>(
      'pwaLifecycle',
    )?.startAppFocusChangeAllowance?.({ seconds: 300 })
  },
}

function receive(event: MessageEvent): void {
  webPages.receivedMessage(event)
}

function withDefaults(given: BrowserOpenOptions, isNative: boolean): PageOptions {
  const { navigation_type, slideAnimationSpeed = 250 } = state.app.appearance ?? {}
  const mode = given.mode && given.mode !== 'none' ? given.mode : isNative ? '_overlay' : '_external'
  return {
    x: 0,
    y: 0,
    width: state.app_width,
    height: state.app_height,
    tabbar_height: state.tabbar_margin + (navigation_type === 'tabbar' ? 3 : 0),
    headerbar_height: state.headerbar_margin,
    open_animation: 'slide_left',
    animation_speed: slideAnimationSpeed,
    showLocationBar: false,
    external_page_prompt: true,
    ...given,
    ...(mode === '_overlay' && { open_animation: 'none', showLocationBar: true }),
    mode,
    headers: given.isOutside ? {} : pageAddress.appHeaders(),
  }
}

function setHooks({ onLocationChange, onClose }: BrowserOpenOptions): void {
  const ignore = () => {}
  browser.onLocationChange = onLocationChange ?? ignore
  browser.onClose = () => {
    if (onClose) browser.onLocationChange = ignore
    onClose?.()
  }
}

/** Fails when the shell has no browser. */
function findChildBrowser(isNative: boolean): ChildBrowser {
  if (!isNative) return childbrowser
  const plugin = phone()?.plugins.childBrowser
  if (!plugin) throw new Error('The phone has no in-app browser')
  plugin.onLocationChange = (url) => childbrowser._onLocationChange(url)
  plugin.onClose = () => {
    const isOldNews = browser.isOpen && Date.now() < browser.closingUntil
    browser.closingUntil = 0
    if (!isOldNews) childbrowser._onClose()
  }
  return plugin
}

function promptText(key: string, letters: TextOptions['case']): string {
  return localiseText.getText(`tab-webview|alert-external-link|${key}`, { case: letters })
}
