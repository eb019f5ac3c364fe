import { isRecord } from '../../core/isRecord.ts'
import { jsonOf, patience, request } from '../../core/request.ts'
import { local } from '../../core/local.ts'
import { own } from '../../core/own.ts'
import { person } from '../../core/person.ts'
import { settings } from '../../core/settings.ts'
import { storedJson } from '../../core/storedJson.ts'
import { userSession } from '../../services/session.ts'
import { alerts } from '../../ui/alerts.ts'
import { details, type DetailsValues } from './details.ts'

const storageKey = 'unsentDetails'

/** Changed details that the server may not have, by user: they wait for a connection, and for who they belong to. */
export const unsentDetails = {
  /** A password is never stored. */
  keep(values: DetailsValues): void {
    store({ ...stored(), [user()]: contactOf(values) })
  },

  /** The server has answered to these. The user may have changed them again since. */
  forget(id: string, values: DetailsValues): void {
    const { [id]: waiting, ...others } = stored()
    if (JSON.stringify(waiting) === JSON.stringify(contactOf(values))) store(others)
  },

  /** Gives those that still wait. */
  async send(): Promise<Record<string, unknown> | undefined> {
    const id = user()
    const waiting = own(stored(), id)
    if (!isRecord(waiting) || !userSession.isLoggedIn()) return undefined
    const { changes } = person
    await userSession.refreshAccessToken()
    if (changes !== person.changes) return undefined
    const values = { user_password: '', user_repassword: '', ...waiting } as unknown as DetailsValues
    const form = { ...details.recordOf('update', values), authString: userSession.getAuthString() }
    const reply = await request(`${settings.serviceURL}userActions.php`, { form, timeout: patience })
    const answer = jsonOf(reply)
    // Somebody else may be at the phone by now.
    if (!isRecord(answer)) return id === user() ? waiting : undefined
    unsentDetails.forget(id, values)
    if (answer.status !== 'success' && changes === person.changes) tellRefusal(answer)
    return undefined
  },
}

export function tellRefusal({ message }: Record<string, unknown>): void {
  alerts.alertSorry(String(message || 'Could not complete your request, please try again later.'))
}

function contactOf({ user_fullname, user_phone, user_email }: DetailsValues) {
  return { user_fullname, user_phone, user_email }
}

function user(): string {
  return String(userSession.getUserId())
}

function stored(): Record<string, unknown> {
  const value = storedJson(storageKey)
  return isRecord(value) ? value : {}
}

function store(all: Record<string, unknown>): void {
  if (Object.keys(all).length === 0) local.removeItem(storageKey)
  else local.keep(storageKey, JSON.stringify(all))
}
