import { jsonOf, patience, request } from '../core/request.ts'
import { person } from '../core/person.ts'
import { settings } from '../core/settings.ts'
import { mask } from '../ui/mask.ts'
import { userSession } from './session.ts'

/** The reply of a service that acts for a user. */
export interface UserReply {
  success?: unknown
  error?: unknown
  [field: string]: unknown
}

interface AuthenticatedRequestOptions {
  url: string
  type?: 'GET' | 'POST'
  /** Fields to send; the app's code is added when it is missing. */
  data?: Record<string, unknown>
  onSuccess?: (reply: UserReply) => void
  /** Called after a failure, with the reply when one came. */
  onError?: (reply?: UserReply | null) => void
  /** Called before the others, with false when no reply came. */
  onComplete?: (reply: UserReply | null | false) => void
  showMask?: boolean
  /** Renew an expired access token before sending. */
  allowRefresh?: boolean
}

class AjaxRequest {
  /** The reply's `error` when the credentials are invalid or expired. The user stays logged in. */
  readonly ERROR_INVALID_AUTH = 'invalid_auth'
  options: AuthenticatedRequestOptions | undefined

  async authenticatedRequest(given: AuthenticatedRequestOptions): Promise<void> {
    const options: AuthenticatedRequestOptions = { showMask: true, allowRefresh: true, ...given }
    const { url, type, showMask } = options
    const fail = () => {
      options.onComplete?.(false)
      options.onError?.()
    }
    if (!userSession.isLoggedIn()) return fail()
    this.options = options
    const { changes } = person
    if (options.allowRefresh && userSession.isAccessTokenExpired()) {
      const isRefused = (await userSession.refreshAccessToken()) === null
      // What one user has asked for must not go out in the name of the next.
      if (changes !== person.changes) {
        options.onComplete?.(false)
        return
      }
      if (isRefused) return fail()
      return this.authenticatedRequest({ ...options, allowRefresh: false })
    }

    const data = (options.data ??= {})
    data.appcode ||= settings.appcode
    const headers = { Authorization: userSession.getAuthString() }
    if (showMask) mask.show()
    const content = type === 'POST' ? { form: data } : { query: data }
    const reply = await person.ifStillHere(request(url, { ...content, headers, timeout: patience }))
    if (showMask) mask.hide()
    if (!reply) {
      options.onComplete?.(false)
      return
    }
    const answer = jsonOf(reply) as UserReply | null | undefined
    if (answer === undefined) return fail()
    options.onComplete?.(answer)
    if (answer?.success === true) options.onSuccess?.(answer)
    else options.onError?.(answer)
  }
}

export const loginAjax = {
  AjaxRequest,

  /** One request in the name of the logged-in user. The promise settles after the callbacks. */
  ajax(options: AuthenticatedRequestOptions): Promise<void> {
    return new loginAjax.AjaxRequest().authenticatedRequest(options)
  },
}
