import { within } from './countdown.ts'
import { readJson } from './json.ts'
import { local } from './local.ts'
import { person, takeTurns } from './person.ts'
import { startLimit } from './startLimit.ts'
import { Turns } from './turns.ts'
import { request, type Reply, type RequestOptions } from './request.ts'

/** Time in ms after which a copy stands in for an answer that has not come. */
const patience = 8000
/** The longest wait in ms when there is no copy, unless the caller has another. */
const longestWait = 30_000

const turns = new Map<string, Turns>()

interface KeptOptions extends RequestOptions {
  /** The answer is the same for everybody. Else each user's copy is for them alone. */
  isPublic?: boolean
}

interface KeptAnswer<T> {
  /** The value that was read; undefined when there is neither an answer nor a copy. */
  value: T | undefined
  /** The value came with this answer, not from the copy. */
  isFresh: boolean
  /** How the request ended; one that a copy has stood in for counts as timed out. */
  reply: Reply
}

/**
 * An answer of the builder's services whose last good text is kept in the local store, for when there is no connection.
 * `read` makes the value of the JSON, and undefined of one that is not what it should be.
 *
 *     const { value = [], isFresh } = await keptAnswer('courses', `${settings.serviceURL}getCourses.php`, readCourses)
 */
export async function keptAnswer<T>(
  key: string,
  address: string,
  read: (json: unknown) => T | undefined,
  { isPublic = false, ...options }: KeptOptions = {},
): Promise<KeptAnswer<T>> {
  if (!isPublic) {
    const ownerKey = `${key}_user`
    // Older versions have not noted whose copy it was.
    if (local.getItem(ownerKey) === null) local.forget(key)
    takeTurns(ownerKey, [key], person.user())
  }
  const { changes } = person
  const ofKey = turns.get(key) ?? new Turns()
  turns.set(key, ofKey)
  const turn = ofKey.ask()
  const mayKeep = () => (isPublic || changes === person.changes) && ofKey.isNews(turn)
  const asked = request(address, { timeout: longestWait, ...options })
  const reply = await inTime(asked, () => local.getItem(key) !== null)
  if (reply.ended === 'timeout') {
    // On a slow line the next start shows it.
    void asked.then((late) => {
      const isGood = late.ended === 'answer' && read(readJson(late.text)) !== undefined
      if (isGood && mayKeep()) local.keep(key, late.text)
    })
  }
  const value = reply.ended === 'answer' ? read(readJson(reply.text)) : undefined
  if (value === undefined || !('text' in reply)) {
    return { value: read(readJson(local.getItem(key))), isFresh: false, reply }
  }
  if (mayKeep()) local.keep(key, reply.text)
  return { value, isFresh: true, reply }
}

/**
 * The reply, or after some seconds without one a time-out, if there is a copy to go on with. All that a start asks for
 * shares these seconds.
 */
export function inTime(reply: Promise<Reply>, hasCopy: () => boolean): Promise<Reply> {
  return within(startLimit.left() ?? patience, reply, () => (hasCopy() ? { ended: 'timeout' } : reply))
}
