import { isRecord } from '../core/isRecord.ts'
import { own } from '../core/own.ts'

/** A picture taken in a browser: the form's values hold this text, and the form keeps the picture. */
const browserPicture = /^WEBAPP#IMAGE#ID#\d+$/

/** The pictures of forms. */
export const photos = {
  /** Puts the pictures themselves, as Base64, in the place of the texts that stand for them, also in subforms' records. */
  async putInto(data: Record<string, unknown>, pictures: Record<string, string>): Promise<void> {
    for (const [name, value] of Object.entries(data)) {
      if (typeof value === 'string' && browserPicture.test(value)) data[name] = own(pictures, value) ?? ''
      if (!Array.isArray(value)) continue
      for (const record of value) if (isRecord(record?.item)) await photos.putInto(record.item, pictures)
    }
  },
}
