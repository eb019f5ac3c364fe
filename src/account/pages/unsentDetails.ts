import { isRecord } from '../../core/isRecord.ts'
import { jsonOf, patience, request } from '../../core/request.ts'
import { local } from '../../core/local.ts'
import { own } from '../../core/own.ts'
import { person } from '../../core/person.ts'
import { settings } from '../../core/settings.ts'
import { storedJson } from '../../core/storedJson.ts'
import { userSession } from '../../services/session.ts'
import { userProfile } from '../../services/userProfile.ts'
import { alerts } from '../../ui/alerts.ts'
import { toast } from '../../ui/toast.ts'
import { details, type Contact, type SentValues } from './details.ts'

const storageKey = 'unsentDetails'

/** Changed details that the server may not have, by user: they wait for a connection, and for who they belong to. */
export const unsentDetails = {
  waiting(): Partial<Contact> | undefined {
    const waiting = own(stored(), user())
    return isRecord(waiting) ? waiting : undefined
  },

  /** Only what the user has changed: the server may have more than the form. */
  keep(changes: Partial<Contact>): void {
    if (Object.keys(changes).length === 0) return
    store({ ...stored(), [user()]: { ...unsentDetails.waiting(), ...changes } })
  },

  /** The user's details with the changes; only these while nobody knows what the server has. It keeps what is left out. */
  current(): Partial<Contact> {
    if (!userProfile.isKnown()) return unsentDetails.waiting() ?? {}
    const { user_fullname, user_phone, user_email } = userProfile.formValues()
    return { user_fullname, user_phone, user_email, ...unsentDetails.waiting() }
  },

  /** The server has answered to these. The user may have changed some again since. */
  forget(id: string, sent: Partial<Contact>): void {
    const { [id]: waiting, ...others } = stored()
    const isNewer = ([name, value]: [string, unknown]) => value !== sent[name as keyof Contact]
    const left = Object.entries(isRecord(waiting) ? waiting : {}).filter(isNewer)
    store(left.length > 0 ? { ...others, [id]: Object.fromEntries(left) } : others)
  },

  /** Sends what waits, if anything does. `isTold`: the user knows already that the server refuses it. */
  async send({ isTold = false } = {}): Promise<void> {
    if (!unsentDetails.waiting() || !userSession.isLoggedIn()) return
    const id = user()
    const { changes } = person
    await userProfile.fetchDetails({ showMask: false, isContactOnly: true })
    if (changes !== person.changes) return
    const values: SentValues = { ...unsentDetails.current(), user_password: '', user_repassword: '' }
    const form = { ...details.keep('update', values), authString: userSession.getAuthString() }
    const reply = await request(`${settings.serviceURL}userActions.php`, { form, timeout: patience })
    const answer = jsonOf(reply)
    if (!isRecord(answer)) return
    unsentDetails.forget(id, values)
    // Somebody else may be at the phone by now.
    if (changes !== person.changes) return
    if (answer.status === 'success') {
      takeOver(answer)
      return
    }
    if (!isTold) tellRefusal(answer)
    await userProfile.fetchDetails({ showMask: false })
  },
}

/** The server has accepted the details, and tells what it has now. */
export function takeOver({ details: known }: Record<string, unknown>): void {
  toast.af_notify({ text: 'Account updated.' })
  if (isRecord(known)) userProfile.takeOver({ ...known, ...unsentDetails.waiting() })
}

export function tellRefusal({ message }: Record<string, unknown>): void {
  alerts.alertSorry(String(message || 'Could not complete your request, please try again later.'))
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
