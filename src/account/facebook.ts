import { deviceId } from '../core/device.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { encodeForm, jsonOf, patience, request } from '../core/request.ts'
import { savedCopies } from '../core/savedCopies.ts'
import { settings } from '../core/settings.ts'
import { browser, type BrowserOpenOptions } from '../services/browser.ts'
import { mask } from '../ui/mask.ts'

export interface FacebookResult {
  userId?: string | number
  /** What the server knows of the user. */
  userDetails?: unknown
  failure?: boolean
}

interface FacebookLoginOptions {
  success_callback: (result: FacebookResult) => void
  fail_callback: (result: FacebookResult) => void
  /** Show the login page over the app on iOS, too. */
  inOverlay?: boolean
}

type UserCallback = (userId: string | number | false, userDetails?: unknown) => void

/** Facebook's script for web pages, as far as it is used. */
interface WebKit {
  init(options: Record<string, unknown>): void
  AppEvents: { logPageView(): void }
}

const KIT_ID = 'facebook-jssdk'

class Facebook {
  appId: unknown

  /** In a browser, starts Facebook's own script, which counts the visit. */
  init(): void {
    this.appId = (readJson(savedCopies.getAppConfInfoSaved('about')) as { app_fb_id?: unknown } | null)
      ?.app_fb_id
    if (platformInfo.isNative() || !settings.facebookKitURL || document.getElementById(KIT_ID)) return
    const page = globalThis as { fbAsyncInit?: () => void; FB?: WebKit }
    page.fbAsyncInit = () => {
      page.FB?.init({ appId: this.appId, cookie: true, xfbml: true, version: 'v2.11' })
      page.FB?.AppEvents.logPageView()
    }
    const script = document.createElement('script')
    script.id = KIT_ID
    script.async = true
    script.src = settings.facebookKitURL
    document.head.append(script)
  }

  /** Only the native shell has a way in that proves who it is. Closing the login page calls nothing. */
  login({ success_callback, fail_callback, inOverlay }: FacebookLoginOptions): void {
    if (!platformInfo.isNative()) {
      fail_callback({ failure: true })
      return
    }
    facebookPage.FBplugin.userLogin(
      (userId, userDetails) => {
        if (userId) success_callback({ userId, userDetails })
        else fail_callback({ failure: true })
      },
      inOverlay && platformInfo.isDeviceOs(platformInfo.IOS) ? { mode: '_overlay' } : {},
    )
  }
}

/** The login page of the services may report its end more than once. */
let isHandled = false

/** The login page of the services, opened in the phone's browser. */
const FBplugin = {
  /** Opens the login page. The callback gets the user, or false when the login has failed. */
  userLogin(callback: UserCallback, options: BrowserOpenOptions = {}): true {
    isHandled = false
    browser.open({
      url: `${settings.serviceURL}facebook/app_user_login.php?${encodeForm({ appcode: settings.appcode })}`,
      mode: platformInfo.isDeviceOs(platformInfo.IOS) ? '_external' : '_overlay',
      open_animation: 'none',
      showLocationBar: true,
      onLocationChange: (url) => FBplugin.userLoginLocChange(url, callback),
      ...options,
    })
    return true
  },

  /** Waits for the page that ends the login, and has its code turned into a user. */
  userLoginLocChange(url: string, callback: UserCallback): void {
    if (isHandled || !isSuccessPage(url)) return
    isHandled = true
    browser.close()
    void finishLogin(new URL(url).searchParams.get('code'), callback)
  },
}

export const facebookPage = { FBplugin }
export const facebookLogin = { Facebook, facebook: new Facebook() }

async function finishLogin(code: string | null, callback: UserCallback): Promise<void> {
  mask.show({ msg: 'Loading data...' })
  const query = {
    appcode: settings.appcode,
    device_id: local.getItem('deviceToken') ?? '',
    device_uuid: deviceId(),
    code,
  }
  const address = `${settings.serviceURL}facebook/receive_app_auth.php`
  const reply = code && jsonOf(await request(address, { query, timeout: patience }))
  const { success, user_id, user } = (reply || {}) as { success?: unknown; user_id?: string; user?: unknown }
  // The mask goes first: the callback may show it for requests of its own.
  mask.hide()
  if (success === true && user_id) callback(user_id, user)
  else callback(false)
}

/** Whether the login has ended. Only the address itself counts: others may carry this one in their query. */
function isSuccessPage(url: string): boolean {
  try {
    const { host, pathname } = new URL(url)
    const success = new URL(settings.facebookLoginSuccessURL)
    return host === success.host && pathname === success.pathname
  } catch {
    return false
  }
}
