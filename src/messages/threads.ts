import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { own } from '../core/own.ts'
import { takeTurns } from '../core/person.ts'
import { storedJson } from '../core/storedJson.ts'
import { userSession } from '../services/session.ts'
import type { MessageCentreMessage } from './types.ts'

type MessageId = string | number

/** What the message service answers. */
export interface MessageReply {
  /** The id that the thread has reached with the message sent. */
  last_message_id?: MessageId
  /** The oldest first. */
  messages?: MessageCentreMessage[]
}

/** What a thread was when a request went out. */
interface Asked {
  /** The newest message that it had. */
  lastId: MessageId | undefined
  /** The same, as it was stored. */
  storedId: MessageId | undefined
  /** The one at its end: the service may not have told the id of what was sent before. */
  endId: MessageId | undefined
  /** The message that was sent along, if there was one. */
  sent: string
  side: string
}

/** A thread that nobody has written in yet begins after this id. */
const firstId = 1
const shownAtMost = 20
const ownKeys = [
  'messages',
  'last_message_ids',
  'last_message_id',
  'strJSONdeletedMessageIds',
  'deletedMessages',
]

/** Puts away what belongs to the user before. */
function takeOwn(): void {
  takeTurns('messages_user', ownKeys, String(userSession.getUserId()))
}

/** The messages on this device: each thread by the id of its tab or, in the owner's view, of the customer. */
export const threads = {
  read(thread: string): MessageCentreMessage[] {
    const messages = own(storedRecord('messages'), thread)
    return Array.isArray(messages) ? (messages as MessageCentreMessage[]) : []
  },

  /** The last messages of a thread, without those that the user has deleted here. */
  shown(thread: string): MessageCentreMessage[] {
    const isDeleted = deletedIn(thread)
    const last = threads.read(thread).slice(-shownAtMost)
    return last.filter((message, position) => {
      const { message_id: id, message_type: side } = message
      const before = last[position - 1]
      const hasSameId = String(id) === String(before?.message_id) && !(Number(id) < 0)
      // An own message may have the id of its answer, where the service has told none.
      const isRepeated = hasSameId && side === before?.message_type
      return !isRepeated && !isDeleted(message)
    })
  },

  /** The service keeps a deleted message, and so does the thread: this device no longer shows it. */
  remove(thread: string, message: MessageCentreMessage): void {
    addTo('strJSONdeletedMessageIds', String(message.message_id))
    addTo('deletedMessages', keyOf(thread, message))
  },

  /** What a request tells of a thread, and needs to know again when its answer comes. */
  ask(thread: string, sent: string, side: string): Asked {
    const storedId = own(storedRecord('last_message_ids'), thread) as MessageId | undefined
    const endId = newestId(thread)
    return { storedId, lastId: readable(storedId || endId), endId, sent, side }
  },

  /** Puts an answer into the thread that it was asked for. */
  take(thread: string, asked: Asked, reply: MessageReply): void {
    const { lastId } = asked
    const { last_message_id: reachedId, messages: received = [] } = reply
    const all = threads.read(thread)
    let newId = storedRecord('last_message_ids') ? lastId : undefined
    if (received.length === 0 || (reachedId && asked.sent)) {
      if (asked.sent) {
        addOnce(all, ownMessage(asked, reachedId))
        // Its id is a guess as long as the service has told none: the next question goes on from where this one did.
        newId = lastId || firstId
      }
      // What lies between has not come yet: the next question is for that.
      if (reachedId) newId = Number(reachedId) > idAfter(lastId) ? lastId || firstId : reachedId
    } else {
      const isNew = newId ? () => true : isFirst
      for (const message of received) if (isNew(message)) addOnce(all, fieldsOf(message), lastId ?? 0)
      newId = received.at(-1)?.message_id
    }
    store(thread, all, (storedId) => (storedId === asked.storedId ? newId : newer(storedId, newId)))
  },

  /** Adds a message that no service knows of. */
  add(thread: string, message: MessageCentreMessage): void {
    store(thread, [...threads.read(thread), message], (storedId) => storedId ?? '')
  },

  /** The id of the next message that the app itself adds: -1, -2, ... */
  nextLocalId(): number {
    const id = Number(local.getItem('messageCentre_autoMessageId') ?? -1)
    local.keep('messageCentre_autoMessageId', id - 1)
    return id
  },
}

/** The newest message there is: a thread without any begins at the start. */
function newestId(thread: string): MessageId | undefined {
  const all = storedRecord('messages')
  if (!all) return undefined
  return Array.isArray(own(all, thread)) ? threads.read(thread).at(-1)?.message_id : firstId
}

/** Older versions have stored ids that were none. */
function readable(id: MessageId | undefined): MessageId | undefined {
  return id === 'NaN' ? firstId : id === 'undefined' ? 0 : id
}

function isFirst({ message_id: id, message_body: body }: MessageCentreMessage): boolean {
  if (!local.getItem('last_message_id')) local.keep('last_message_id', firstId)
  return body !== 'undefined' && Number.parseInt(String(id)) > Number(local.getItem('last_message_id'))
}

/** With the id that the service has given it, a poll that crosses doesn't bring it again. */
function ownMessage(
  { lastId, endId, sent, side }: Asked,
  reachedId: MessageId | undefined,
): MessageCentreMessage {
  const newest = Math.max(firstId, ...[lastId, endId].map((id) => Number(id) || 0))
  return {
    message_id: String(Math.max(newest + 1, Number(reachedId) || 0)),
    message_body: sent,
    message_type: side,
    message_attachment: 'null',
  }
}

function idAfter(id: MessageId | undefined): number {
  return (Number.parseInt(String(id)) || firstId) + 1
}

function fieldsOf(message: MessageCentreMessage): MessageCentreMessage {
  const { message_id, message_body, message_type, message_attachment } = message
  // A text of digits may come as a number.
  return { message_id, message_body: String(message_body ?? ''), message_type, message_attachment }
}

/**
 * A poll and a message sent at the same time may both bring what is new. What comes after `lastId` may be older than the
 * message that the user has sent since.
 */
function addOnce(
  messages: MessageCentreMessage[],
  message: MessageCentreMessage,
  lastId: MessageId = Infinity,
): void {
  const isSame = (one: MessageCentreMessage) =>
    String(one.message_id) === String(message.message_id) &&
    one.message_type === message.message_type &&
    one.message_body === message.message_body
  if (messages.some(isSame)) return
  const id = Number(message.message_id)
  const later = id > Number(lastId) ? messages.findIndex((one) => Number(one.message_id) > id) : -1
  messages.splice(later < 0 ? messages.length : later, 0, message)
}

/** Of two answers that crossed, the older one must not take the thread back. */
function newer(one: MessageId | undefined, other: MessageId | undefined): MessageId | undefined {
  return (Number(one) || 0) > (Number(other) || 0) ? one : other
}

function store(
  thread: string,
  messages: MessageCentreMessage[],
  lastId: (storedId: MessageId | undefined) => MessageId | undefined,
): void {
  const text = JSON.stringify({ ...storedRecord('messages'), [thread]: messages })
  const ids = storedRecord('last_message_ids')
  const newIds = { ...ids, [thread]: lastId(own(ids, thread) as MessageId | undefined) }
  try {
    local.setItem('messages', text)
    local.setItem('last_message_ids', JSON.stringify(newIds))
  } catch {
    // The next start has to ask for them again, and finds from where by the messages that it has.
    local.keep('messages', text)
    local.removeItem('last_message_ids')
  }
}

/** Two threads may have messages of one id, and so may the two sides of a thread. */
function keyOf(thread: string, { message_id: id, message_type: side }: MessageCentreMessage): string {
  return `${id} ${side} ${thread}`
}

/** Older versions have stored the ids alone of those that were deleted. */
function deletedIn(thread: string): (message: MessageCentreMessage) => boolean {
  const ids = storedList('strJSONdeletedMessageIds')
  const keys = storedList('deletedMessages')
  const isWithoutThread = (id: string) =>
    ids.filter((one) => one === id).length > keys.filter((key) => key.startsWith(`${id} `)).length
  return (message) => keys.includes(keyOf(thread, message)) || isWithoutThread(String(message.message_id))
}

function addTo(key: string, entry: string): void {
  local.keep(key, JSON.stringify([...storedList(key), entry]))
}

function storedList(key: string): string[] {
  takeOwn()
  const list = storedJson(key)
  return Array.isArray(list) ? list.map(String) : []
}

function storedRecord(key: string): Record<string, unknown> | undefined {
  takeOwn()
  const value = storedJson(key)
  return isRecord(value) ? value : undefined
}
