import { onPhone, phone } from '../bridge/phone.ts'
import { appStatusReactor } from '../core/appStatus.ts'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { hostModule } from '../core/publish.ts'
import { registry } from '../core/registry.ts'
import { AppcodeCache } from '../core/serverCaches.ts'
import { settings } from '../core/settings.ts'
import { requestQueue } from '../services/queue.ts'
import { simulatorWarning } from '../services/simulator.ts'
import { measureWindow, state } from '../core/state.ts'
import { wait } from '../core/wait.ts'
import { userSession } from '../services/session.ts'
import { localiseText } from '../ui/localiseText.ts'
import { mask } from '../ui/mask.ts'
import { downloads } from './downloads.ts'
import { updates } from './updateManager.ts'

/** Time in ms after which the start goes on before the page has loaded. */
const longestLoad = 1000

/** From the loaded page to the download of the app definition. */
export const setup = {
  /** Starts the set-up when the page has loaded. */
  onBodyLoad(): void {
    setTimeout(() => void setup.appSetup())
  },

  async appSetup(): Promise<void> {
    registry.whenThere('handleDeepLinks')
    appStatusReactor.process()
    // The page shows a ring of its own until the app stands; the mask keeps fingers off.
    mask.show({ msgCls: 'lock-font', cls: 'x-mask-clear' })
    measureWindow()
    await AppcodeCache.preload()
    setup.checkAppcodechange()
    userSession.takeOlderLogin()
    person.begin()
    // The tab login reads the password at once, from memory.
    await protectedStore.load('login_password')
    setup.getJsonAppInfo()
    hostModule<{ install?: { init?(): void } }>('pwa')?.install?.init?.()
  },

  getJsonAppInfo(): void {
    setup.checkAppcodechange()
    new updates.UpdateManager(state.app.version).applyUpdates()
    localiseText.fetchData()
    downloads.getJsonAppearanceInfo()
    registry.whenThere('startPlaceNotifications')
  },

  /** Changes to the app that a preview has chosen, if there is one. */
  checkAppcodechange(): void {
    settings.appcode = local.getItem('appnew') || settings.appcode
  },

  /** Prepares the phone. Only the native shell calls it. */
  onDeviceReady(): void {
    // Some of the oldest web views have no lock.
    void (screen.orientation as { lock?(to: string): Promise<void> } | undefined)
      ?.lock?.('portrait')
      ?.catch(() => {})
    if (platformInfo.isNative(platformInfo.ANDROID)) phone()?.plugins.inAppBrowser?.install?.()
    state.iOS7header = platformInfo.requiresSpaceForStatusBar()
  },

  /** The Android menu key leaves an app that is open in the preview player. */
  menuKeyDown(): void {
    if (local.getItem('last_appcode') !== 'changer') return
    requestQueue.stopStoring()
    local.clear()
    location.reload()
  },

  /** Redraws every list that shows a part of the tab list, which has been downloaded again. */
  data_reloadTabs(): void {
    for (const { fn, ctx } of Object.values(state.reloadFn)) {
      if (typeof fn === 'function') fn.call(typeof ctx === 'object' ? ctx : undefined)
    }
  },
}

/** Listens to the phone and, in the builder's simulator, keeps the mouse from dragging pictures. */
export function startSetup(): void {
  onPhone('deviceready', () => setup.onDeviceReady())
  if (/android/i.test(navigator.userAgent)) onPhone('menubutton', () => setup.menuKeyDown(), true)
  if (platformInfo.isSimulator()) {
    document.addEventListener('dragstart', (event) => {
      if (event.target instanceof HTMLImageElement) event.preventDefault()
    })
    simulatorWarning.setSuppressWarningLevel(simulatorWarning.ABOUT)
  }
  // A silent picture or style sheet holds the page's load event back.
  void Promise.race([pageLoad(), wait(longestLoad)]).then(() => setup.onBodyLoad())
}

async function pageLoad(): Promise<void> {
  if (document.readyState === 'complete') return
  await new Promise((resolve) => window.addEventListener('load', resolve, { once: true }))
}
