import { onPhone, phone } from '../bridge/phone.ts'
import { whenFree } from '../core/blocked.ts'
import { own } from '../core/own.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { isSideNavigation, state } from '../core/state.ts'
import type { PanelConfig } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { openPanels } from './openPanels.ts'

type PanelName =
  | 'overlay_View'
  | 'report_panel'
  | 'sub_category_menu_panel'
  | 'global_directoryListSearch'
  | 'cart_panel'
  | 'menu_panel'
  | 'active_panel_Shopping'
  | 'group_panel_Shopping'
  | 'Panel_ProductDetails'
  | 'global_loyalty_in_app'
  | 'global_moretierloyalty_in_app'

/** Marks the page's own history entries. One without it comes from a link into the page. */
const ownEntry = 'player'

/** Android's back key, and in the web app the browser's way back: closes what is open, then offers to leave the app. */
export class BackButton {
  // Both are true while the user is asked to press again.
  allow_exit = false
  attempting_exit = false

  /** Once, while the page loads. */
  start(): void {
    this.applyHooks()
    this.preventExit()
  }

  canExit(): boolean {
    return this.attempting_exit && this.allow_exit
  }

  applyHooks(): void {
    if (!platformInfo.isDeviceOs(platformInfo.ANDROID)) return
    // The native shell may not have shown itself yet: each event comes in its own surroundings only.
    onPhone('backbutton', (event) => whenFree(() => this.handleBack(event)))
    window.addEventListener('popstate', ({ state: entry }) => {
      if (platformInfo.isNative()) return
      if (entry === ownEntry) whenFree(() => this.handleBack())
      // A link into the page fires this event too. The way back over its entry counts again.
      else history.replaceState(ownEntry, '')
    })
    // Content uses "#" for links that only run a script: they need no entry.
    document.addEventListener('click', (event) => {
      const link = event.target instanceof Element && event.target.closest('a')
      if (link && link.getAttribute('href') === '#') event.preventDefault()
    })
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
    if (isSideNavigation()) return
    if (this.backToApp()) {
      event?.preventDefault()
      this.preventExit()
    } else if (this.canExit()) {
      // The browser leaves the page by itself, unless a reload or a link has left more of its entries.
      if (platformInfo.isNative()) phone()?.exitApp?.()
      else history.back()
    } else {
      this.allow_exit = true
      this.attempting_exit = true
      this.exitDialog()
    }
  }

  /** Closes the topmost panel that is known; false when there was none. */
  backToApp(): boolean {
    if (state.__introAuthVisible && state.__introAuthObject) return state.__introAuthObject.back()
    if (discard('overlay_View') || discard('report_panel')) return true
    // A menu with categories ends the search: what follows is not reached in such an app.
    if (state.json_MenuCategory) return closeMenuCategories()
    return (
      discard('global_directoryListSearch', 'none') ||
      discard('cart_panel') ||
      discard('menu_panel') ||
      discard('active_panel_Shopping') ||
      discard('group_panel_Shopping') ||
      closeDepartments() ||
      discard('Panel_ProductDetails') ||
      closeMoreTab() ||
      closeChildPanel()
    )
  }
}

export const backButton = new BackButton()

/** Closes the panel that a shared variable holds, if any. */
function discard(name: PanelName, type: 'slide' | 'none' = 'slide'): boolean {
  const panel = state[name]
  if (!panel) return false
  state[name] = undefined
  panel.hide({ type, direction: 'right', onEnd: () => panel.destroy() })
  return true
}

function closeMenuCategories(): boolean {
  const open = (state.json_MenuCategory ?? []).flatMap(({ category }) => {
    const panel = own(state.sub_menu_panel, String(category))
    return panel?.isVisible() ? panel : []
  })
  for (const panel of open) panel.hide({ type: 'slide', direction: 'right' })
  return open.length > 0 || discard('sub_category_menu_panel')
}

function closeDepartments(): boolean {
  const open = state.subMenuPanel_Departments.splice(0).reverse()
  for (const panel of open) panel.hide().destroy()
  return open.length > 0
}

/** Most widgets keep their child panel to themselves. */
function closeChildPanel(): boolean {
  const panel = openPanels.visible().at(-1)
  panel?.hide({ type: 'slide', direction: 'right' })
  return panel !== undefined
}

/** The more tab closes the lists and loyalty panels opened from it, and the press goes on. */
function closeMoreTab(): false {
  const card: PanelConfig | undefined = state.mainApp?.activeItem?.config
  if (card?.iconCls !== 'more') return false
  for (const panel of [state.global_tier_panel ?? []].flat()) panel.hide().destroy()
  state.global_tier_panel = undefined
  discard('global_loyalty_in_app', 'none')
  discard('global_moretierloyalty_in_app', 'none')
  return false
}
