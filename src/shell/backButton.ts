import { onPhone, phone } from '../bridge/phone.ts'
import { isBlocked } from '../core/blocked.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { allPanels, type Panel } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { closePage, hasBurger, openPages } from './page.ts'
import { sideMenu } from './sideMenu.ts'

/** Marks the page's own history entries. One without it comes from a link into the page. */
const ownEntry = 'player'

/**
 * Android's back key, in the web app the browser's way back, and Escape on a keyboard: they close what lies on top. With
 * nothing open, the back key offers to leave the app.
 */
export class BackButton {
  // Both flags are true while the user is asked to press again.
  allow_exit = false
  attempting_exit = false

  /** Starts listening; called once, while the page loads. */
  start(): void {
    this.applyHooks()
    this.preventExit()
    document.addEventListener('keydown', (event) => {
      if (isEscapeForPage(event) && this.backToApp()) event.preventDefault()
    })
  }

  canExit(): boolean {
    return this.attempting_exit && this.allow_exit
  }

  applyHooks(): void {
    if (!platformInfo.isDeviceOs(platformInfo.ANDROID)) return
    // The native shell may not have shown itself yet: each event comes in its own surroundings only.
    onPhone('backbutton', (event) => this.takePress(event))
    window.addEventListener('popstate', ({ state: entry }) => {
      if (platformInfo.isNative()) return
      if (entry === ownEntry) this.takePress()
      // A link into the page fires this event too. The way back over its entry counts again.
      else history.replaceState(ownEntry, '')
    })
    // Content uses "#" for links that only run a script: they need no entry.
    document.addEventListener('click', (event) => {
      const link = event.target instanceof Element && event.target.closest('a')
      if (link && link.getAttribute('href') === '#') event.preventDefault()
    })
  }

  private takePress(event?: Event): void {
    // Once the wait is over, something else may lie on top: "Thank you", say.
    if (isBlocked()) this.preventExit()
    else this.handleBack(event)
  }

  preventExit(): void {
    this.allow_exit = false
    this.attempting_exit = false
    if (!platformInfo.isWebApp()) return
    // The next press takes the browser from the second entry to the first, and not off the page.
    history.replaceState(ownEntry, '')
    history.pushState(ownEntry, '')
  }

  exitDialog(): void {
    new alerts.MessageBox({
      title: 'Exit App',
      message: 'Press the back button again to exit.',
      buttons: [{ text: 'Cancel', itemId: 'cancel' }],
      callback: () => this.preventExit(),
    })
  }

  handleBack(event?: Event): void {
    const { ANDROID } = platformInfo
    if (!platformInfo.isDeviceOs(ANDROID) && platformInfo.getNativeOS() !== ANDROID) return
    if (this.canExit()) {
      // The browser leaves the page by itself, unless a reload or a link has left more of its entries.
      if (platformInfo.isNative()) phone()?.exitApp?.()
      else history.back()
    } else if (isSideNavigation() || this.backToApp()) {
      // The key does nothing in side navigation, but it has used up a history entry.
      event?.preventDefault()
      this.preventExit()
    } else {
      this.allow_exit = true
      this.attempting_exit = true
      this.exitDialog()
    }
  }

  /** Closes what lies on top, as its own Cancel or Back would; false when there was nothing. */
  backToApp(): boolean {
    const dialog = topDialog()
    if (dialog) {
      // A dialog that may not be left ignores the key, and stays.
      dialog.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }))
      return true
    }
    if (state.hasIntroLogin && state.introLogin) return state.introLogin.back()
    if (state.sideMenu?.isVisible()) {
      sideMenu.hideSideMenu()
      return true
    }
    const page = openPages().at(-1)
    if (!page || hasBurger(page)) return false
    closePage(page)
    return true
  }
}

export const backButton = new BackButton()

function topDialog(): Panel | undefined {
  return allPanels()
    .filter(({ config, parent, shown }) => shown && !parent && config.floating && config.modal)
    .sort((a, b) => Number(a.el.style.zIndex) - Number(b.el.style.zIndex))
    .at(-1)
}

/** Dialogs and fields have their own use for the key. */
function isEscapeForPage({ key, defaultPrevented, isComposing, target }: KeyboardEvent): boolean {
  const isTaken =
    target instanceof Element && target.closest('[role$=dialog], input, textarea, select, [contenteditable]')
  return key === 'Escape' && !defaultPrevented && !isComposing && !isTaken
}
