import { deviceId } from '../core/device.ts'
import { isRecord, recordsIn } from '../core/isRecord.ts'
import { person } from '../core/person.ts'
import { local } from '../core/local.ts'
import { patience, request, type Reply } from '../core/request.ts'
import { ownAppcode, settings } from '../core/settings.ts'
import { readPrintable } from '../core/tools/printable.ts'
import type { Tab } from '../core/types.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { threads, type MessageReply } from './threads.ts'
import type { MessageCentreMessage, Side } from './types.ts'

/** A thread as a screen has it open. */
export interface Thread {
  /** The id of the tab or, in the owner's view, of the customer. */
  id: string
  /** Whose messages are sent from here. */
  side: Side
  appcode: string
  /** What kind of messages the tab is for. */
  type: string
  /** The customer, in the owner's view. */
  customer: string | undefined
}

/** From the first customer that the owner writes to, every thread is seen from the business's side. */
const usual: Pick<Thread, 'side' | 'appcode' | 'type'> = {
  side: 'userMessage',
  appcode: ownAppcode,
  type: 'normal',
}

/** The thread of a message-centre tab. A record with a `user_id` opens that customer's thread for the owner. */
export function openThread(tab: Tab): Thread {
  const customer = tab.user_id ? String(tab.user_id) : undefined
  if (customer) {
    usual.side = 'adminMessage'
    usual.appcode = local.getItem('admin_appcode') ?? ''
  }
  if (!tab.crm_message && typeof tab.msgType === 'string') usual.type = tab.msgType
  return { ...usual, id: customer ?? String(tab.tab_id), customer }
}

/** The side that writes from here, and the one that answers. */
export const sides = {
  own: (): Side => usual.side,
  other: (side: Side = usual.side): Side => (side === 'userMessage' ? 'adminMessage' : 'userMessage'),
}

/**
 * Sends a text, or none, and stores what is new in the thread. Gives the number of messages that came, undefined without
 * an answer, "refused" when the user has been told why, and "left" when somebody else is at the phone by then.
 */
export async function exchange(thread: Thread, text = ''): Promise<number | 'refused' | 'left' | undefined> {
  const { customer, appcode, side } = thread
  const asked = threads.ask(thread.id, text, side)
  if (customer && text) pushToPhone(thread, text)
  const query = {
    appcode,
    device_uuid: deviceId(),
    token_id: customer ? 'admin' : local.getItem('deviceToken'),
    user_id: customer ?? userSession.getUserId(),
    last_message_id: asked.lastId ?? '',
    lat: local.getItem('lat'),
    lon: local.getItem('lon'),
    type: thread.type,
    tab_id: thread.id,
    message_type: side,
    user_message: text,
  }
  const address = `${settings.serviceURL}getMessage.php`
  const reply = await person.ifStillHere(request(address, { query, fresh: true, timeout: patience }))
  if (!reply) return 'left'
  const answer = read(reply)
  if (!answer || answer === 'refused') return answer
  threads.take(thread.id, asked, answer)
  return answer.messages?.length ?? 0
}

/** The customer's phone tells of the message at once. Whether it does changes nothing here. */
function pushToPhone({ appcode, customer }: Thread, message: string): void {
  const query = { appcode, user_id: customer, action: 'single', message }
  void request(`${settings.serviceURL}pushAPI.php`, { query, fresh: true })
}

function read(reply: Reply): MessageReply | 'refused' | undefined {
  const answer = reply.ended === 'answer' ? readPrintable(reply.text) : undefined
  if (!isRecord(answer)) return undefined
  if (isRecord(answer.error) && answer.error.text) {
    alerts.alert('Error', String(answer.error.text))
    return 'refused'
  }
  return { ...answer, messages: recordsIn<MessageCentreMessage>(answer.messages) }
}
