import { deviceId } from '../core/device.ts'
import { exclusively } from '../core/exclusively.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { person } from '../core/person.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { mask } from '../ui/mask.ts'
import { wait } from '../core/wait.ts'
import { userProfile } from './userProfile.ts'

/** Who is logged in. Logins without a password have a marker in place of an access token, and nothing more. */
interface UserSessionDetails {
  userId?: string | number | null | undefined
  userAccessToken?: string | null | undefined
  userAccessTokenExpiry?: Date | string | null | undefined
  userRefreshToken?: string | null | undefined
  userRefreshTokenExpiry?: Date | string | null | undefined
}

interface LoginDetails {
  username: string
  password: string
}

interface LoginOptions {
  onLoginSuccess?: () => void
  /** Called for a wrong user name or password. */
  onLoginFailure?: () => void
  /** Called when the login could not be completed. */
  onLoginError?: () => void
}

interface RefreshOptions {
  /** Renews a token that is still good, too. */
  force?: boolean
  onSuccess?: () => void
  onError?: () => void
}

/** Where the local store keeps the session. */
export const SESSION_KEY = 'userSession'
const fields = [
  'userId',
  'userAccessToken',
  'userAccessTokenExpiry',
  'userRefreshToken',
  'userRefreshTokenExpiry',
] as const

/** The longest wait for a new token, in ms: all that need one wait with it, in every tab. */
const REFRESH_TIMEOUT = 30_000

export class UserSession {
  private details: UserSessionDetails = {}
  /** What the store held when `details` was last read or written; undefined before the first look. */
  private stored: string | null | undefined
  private renewal: Promise<boolean> | undefined

  isLoggedIn(): boolean {
    return hasUser(this.read())
  }

  getUserId(): string | number | null {
    return this.read().userId ?? null
  }

  getUserAccessToken(): string | null {
    return this.read().userAccessToken ?? null
  }

  getUserAccessTokenExpiry(): Date | null {
    return toDate(this.read().userAccessTokenExpiry)
  }

  getUserRefreshToken(): string | null {
    return this.read().userRefreshToken ?? null
  }

  getUserRefreshTokenExpiry(): Date | null {
    return toDate(this.read().userRefreshTokenExpiry)
  }

  /** A token without an expiry never expires here. */
  isAccessTokenExpired(): boolean {
    return isPast(this.getUserAccessTokenExpiry())
  }

  isRefreshTokenExpired(): boolean {
    return isPast(this.getUserRefreshTokenExpiry())
  }

  /** Does nothing: the id comes only from a login. Older code calls it with ids from other replies. */
  setUserId(): void {}

  /** Replaces the whole record. */
  setSession(details: UserSessionDetails = {}): void {
    const before = this.read()
    const kept: Record<string, unknown> = {}
    for (const name of fields) {
      const value = details[name]
      if (value) kept[name] = name.endsWith('Expiry') ? new Date(value) : value
    }
    this.details = kept
    // Older versions kept it without the prefix of the app, where it would still be found.
    if (Object.keys(kept).length === 0) local.forget(SESSION_KEY)
    else local.keep(SESSION_KEY, JSON.stringify(kept))
    this.stored = local.getItem(SESSION_KEY)
    if (isOther(before, kept)) person.changed({ hasLeft: hasUser(before) })
    if (!hasUser(before) && hasUser(kept)) this.addLogoutButton()
  }

  change(details: UserSessionDetails): void {
    this.setSession({ ...this.read(), ...details })
  }

  clearSession(): void {
    const { changes } = person
    // The logins of single tabs end with that of the app.
    const hadTabLogin = local.getItem('login_user') !== null
    local.forget('login_user')
    protectedStore.removeItem('login_password')
    this.setSession()
    if (hadTabLogin && changes === person.changes) person.changed({ hasLeft: true })
  }

  addLogoutButton(): void {
    calls.addLogoutButton?.()
  }

  /** Proves the login to the builder's services; empty when nobody is logged in. */
  getAuthString(): string {
    if (!this.isLoggedIn()) return ''
    return ['VMFQAV', this.getUserAccessToken(), this.getUserId(), deviceId()].join(':')
  }

  async doLogin(details: LoginDetails, options: LoginOptions = {}): Promise<void> {
    const form = {
      appcode: settings.appcode,
      externalLogin: '',
      deviceToken: state.device_token,
      deviceUuid: deviceId(),
      ...details,
    }
    mask.show({ msgCls: 'userLoginLoading', cls: 'inFrontCarousel' })
    const address = `${settings.serviceURL}login/submitLogin.php`
    const reply = jsonOf(await request(address, { form, timeout: patience })) as LoginReply
    mask.hide()
    if (reply?.success !== true || !reply.userId || !reply.userAccessToken) {
      if (reply?.error === 'invalid_login') options.onLoginFailure?.()
      else options.onLoginError?.()
      return
    }
    this.setSession(reply)
    options.onLoginSuccess?.()
    void userProfile.refresh()
  }

  /**
   * Renews an expired access token. False when there was no need; true when a good one is there now, else null. All who
   * ask meanwhile share one request.
   */
  async refreshAccessToken(options: RefreshOptions = {}): Promise<boolean | null> {
    if (!this.isLoggedIn() || !(options.force || this.isAccessTokenExpired())) return false
    this.renewal ??= this.renew().finally(() => (this.renewal = undefined))
    const isGood = await this.renewal
    if (isGood) options.onSuccess?.()
    else options.onError?.()
    return isGood || null
  }

  /** Turns the login of older versions into a session. Once at the start, when the app code is known. */
  takeOlderLogin(): void {
    const userId = local.getItem('user_id')
    if (!(Number(userId) > 0 && Number(local.getItem('userLoggedIn')) > 0)) return
    this.setSession({ userId, userAccessToken: settings.legacyLimitedSessionMarker })
    for (const key of ['user_id', 'userLoggedIn']) {
      // A login that is left there would undo every logout at the next start.
      local.forget(key)
    }
  }

  private renew(): Promise<boolean> {
    const token = this.getUserAccessToken()
    return exclusively(`${settings.appcode}_${SESSION_KEY}`, async () => {
      const { userId, userAccessToken, userRefreshToken = '' } = this.read()
      if (userAccessToken === token) {
        const form = { appcode: settings.appcode, userId, deviceUuid: deviceId(), userRefreshToken }
        const url = `${settings.serviceURL}login/refreshAccessToken.php`
        const reply = jsonOf(await request(url, { form, timeout: REFRESH_TIMEOUT })) as LoginReply
        // Meanwhile the user may have logged out, or another one in.
        if (reply?.success !== true || this.getUserAccessToken() !== token) return false
        const { userAccessTokenExpiry } = reply
        this.change({ userAccessToken: reply.userAccessToken, userAccessTokenExpiry })
        // The tab whose turn comes next must find it, and the store takes a moment to reach the others.
        await wait(100)
      }
      // Else another tab has just renewed it. It is good, also where the phone's clock is wrong and takes it for expired.
      return this.isLoggedIn()
    })
  }

  /** The session from memory, unless another tab has logged in or out or renewed the token. */
  private read(): UserSessionDetails {
    const stored = local.getItem(SESSION_KEY)
    if (stored !== this.stored) {
      const isFirstLook = this.stored === undefined
      const before = this.details
      this.stored = stored
      this.details = { ...(storedJson(SESSION_KEY) as UserSessionDetails | null) }
      if (!isFirstLook && isOther(before, this.details)) this.followOtherTab(hasUser(before))
    }
    return this.details
  }

  /** What is asked for from now on is for somebody else. Who has just asked is in the middle of something, though. */
  private followOtherTab(hasLeft: boolean): void {
    person.changes++
    queueMicrotask(() => {
      person.tell({ hasLeft })
      if (!this.isLoggedIn()) calls.logout_clear_list?.('yes')
      else {
        this.addLogoutButton()
        void userProfile.refresh()
      }
    })
  }
}

export const userSession = new UserSession()
person.user = () => String(userSession.getUserId())

type LoginReply = (UserSessionDetails & { success?: unknown; error?: unknown }) | null | undefined

function hasUser({ userId, userAccessToken }: UserSessionDetails): boolean {
  return userId != null && userAccessToken != null
}

function isOther(one: UserSessionDetails, other: UserSessionDetails): boolean {
  return String(one.userId ?? '') !== String(other.userId ?? '')
}

function toDate(value: Date | string | null | undefined): Date | null {
  return value ? new Date(value) : null
}

function isPast(expiry: Date | null): boolean {
  return expiry !== null && Date.now() > expiry.getTime()
}
