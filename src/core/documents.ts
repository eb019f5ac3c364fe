import { within } from './countdown.ts'
import { readJson } from './json.ts'
import { inTime } from './keptAnswer.ts'
import { encodeForm, request, type Reply } from './request.ts'
import { hasSavedCopy, savedCopies, type SavedDocument } from './savedCopies.ts'
import { settings } from './settings.ts'
import { earlyReply } from './earlyReplies.ts'
import { startLimit } from './startLimit.ts'

/** The longest wait for a document in ms. On a weak line, the first start takes its time, but not for each anew. */
let longestWait = 60_000
const waitAfterSilence = 8000

/** A document that the app needs to start. Its last good text is kept for a start without a network. */
interface DocumentRequest<T> {
  path: string
  query: Record<string, unknown>
  /** Its key among the saved copies. */
  savedAs: SavedDocument
  /** The file that a build may bring along. */
  packaged: string
  forceLocal: boolean
  isValid: (value: unknown) => value is T
  /** Takes an answer that came after the saved copy: the next start begins with it. */
  onLate?: (value: T, text: string) => void
}

/** A document and where it came from. The text of a new reply still has to be saved. */
interface Source<T> {
  from: 'reply' | 'saved' | 'nowhere'
  /** The request itself failed, whatever came in its place. */
  failed: boolean
  value: T | null
  text: string
  url: string
}

/** Gets a document from the service, else its saved copy, else the file that is packaged with some builds. */
export async function obtain<T>(wanted: DocumentRequest<T>): Promise<Source<T>> {
  const local = wanted.forceLocal || settings.useLocalJSON === 1
  const url = local ? wanted.packaged : `${settings.serviceURL}${wanted.path}?${encodeForm(wanted.query)}`
  const asked = within<Reply>(longestWait, earlyReply(url) ?? request(url), () => ({ ended: 'timeout' }))
  // Reading the tab list's copy would mark the start as offline; here it only matters whether there is one.
  const reply = await inTime(asked, () => hasSavedCopy(wanted.savedAs))
  if (reply.ended === 'timeout') {
    void asked.then((late) => {
      const value = late.ended === 'answer' ? read(late.text, wanted.isValid) : null
      if (!value || late.ended !== 'answer') return
      if (wanted.onLate) wanted.onLate(value, late.text)
      else savedCopies.saveAppConfInfo(wanted.savedAs, late.text)
    })
  }
  const failed = reply.ended !== 'answer'
  if (!failed) {
    startLimit.renew()
    const value = read(reply.text, wanted.isValid)
    if (value) return { from: 'reply', failed, value, text: reply.text, url }
  }
  const value = read(savedCopies.getAppConfInfoSaved(wanted.savedAs), wanted.isValid)
  if (value) return { from: 'saved', failed, value, text: '', url }
  if (failed && settings.useLocalJSON === 0 && !local) {
    return { ...(await obtain({ ...wanted, forceLocal: true })), failed, url }
  }
  if (reply.ended === 'timeout') longestWait = waitAfterSilence
  return { from: 'nowhere', failed, value: null, text: '', url }
}

function read<T>(text: string | null, isValid: (value: unknown) => value is T): T | null {
  const value = readJson(text)
  return isValid(value) ? value : null
}
