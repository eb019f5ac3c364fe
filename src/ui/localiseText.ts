import { arrivals } from '../core/arrivals.ts'
import { earlyReply } from '../core/earlyReplies.ts'
import { isRecord } from '../core/isRecord.ts'
import { own } from '../core/own.ts'
import { encodeForm, jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { stringTools } from '../core/tools/string.ts'
import { Observable } from '../screen/events.ts'

/** A text, or one for each gender. */
type Wording = string | Record<string, string>
/** By language: "en-us", "en-gb", or "custom", the owner's own wording; each also with "_plural". */
type Entry = Record<string, Wording>
/** By key, in lower case. */
type StringTable = Record<string, Entry>

export interface TextOptions {
  case?: 'text' | 'sentence' | 'upper' | 'lower' | 'title'
  escape?: 'html'
  /** Put before the key. */
  type?: string
  /** Put before the type. */
  context?: string
  language?: string
  plural?: boolean
  gender?: string
  /** What the placeholders "{name}" stand for. */
  content?: Record<string, unknown>
}

/** Texts that come with the player, besides those of `LocaliseText` itself. */
export const localiseTextData = {
  /** Shown as the hint of the e-mail field of the account details. */
  exampleEmail: 'name@example.com',

  staticLanguageStrings(): StringTable {
    const { exampleEmail } = localiseTextData
    return {
      collection: { 'en-us': 'pick up' },
      [`hint|${exampleEmail}`]: { custom: exampleEmail },
    }
  },
}

/**
 * The texts that the app itself shows. A key says where a text is used and ends with the text in British English:
 * "user-address|label|postcode".
 */
export class LocaliseText {
  country = 'US'
  language = 'en-us'
  strings: StringTable = {}
  hasFetched = false
  /** Fires "update" when texts obtained before may have changed: a table has arrived, or the language is another. */
  events = new Observable()

  constructor() {
    this.setLanguageStrings()
  }

  /** Asks for the app's own texts. The start waits until `isReady`. */
  fetchData(): void {
    void this.fetch()
  }

  /** The request has ended, well or not. */
  isReady(): boolean {
    return this.hasFetched
  }

  getCountry(): string {
    return this.country
  }

  /** Takes an ISO country code, in any case. Fails without one. */
  setCountry(code: string | undefined): void {
    if (!code) throw new Error('The app has no country code')
    const before = this.language
    this.country = code.toUpperCase()
    this.language = this.country === 'GB' ? 'en-gb' : 'en-us'
    if (this.language !== before) this.events.fire('update')
  }

  /** Lays a table over the built-in texts; without one, only these are left. */
  setLanguageStrings(table?: unknown): void {
    const strings = merge(this.builtInStrings(), localiseTextData.staticLanguageStrings())
    this.strings = isRecord(table) ? merge(strings, table) : strings
    if (isRecord(table)) this.events.fire('update')
  }

  /** The text for the app's language; what the key ends with when there is none. */
  getText(lookupText: string, options: TextOptions = {}): string {
    const segments = [options.context, options.type, lookupText].filter(Boolean).join('|').split('|')
    let text = ''
    for (let start = 0; start < segments.length && !text; start++) {
      text = this.find(segments.slice(start).join('|'), options)
    }
    text ||= this.format(lookupText.split('|').at(-1) ?? '', options)
    return options.escape === 'html' ? stringTools.escapeHtml(text) : text
  }

  /**
   * A short way to the texts of one screen.
   *
   *     const title = localiseText.from('tab-about|title', { case: 'title' })
   *     title('opening times') // "Opening Times"
   */
  from(prefix: string, options: TextOptions = {}): (key: string, more?: TextOptions) => string {
    return (key, more) => this.getText(`${prefix}|${key}`, { ...options, ...more })
  }

  /** The formatted text of exactly this key; empty when there is none. */
  find(key: string, options: TextOptions): string {
    const entry = own(this.strings, key.toLowerCase())
    if (!isRecord(entry)) return ''
    const language = own(entry, 'custom') ? 'custom' : (options.language ?? this.language)
    const plural = options.plural ? own(entry, `${language}_plural`) : undefined
    const wording = plural || own(entry, language)
    const text = isRecord(wording) ? own(wording, options.gender ?? 'male') : wording
    return typeof text === 'string' ? this.format(text, options) : ''
  }

  format(text: string, options: TextOptions): string {
    const filled = Object.entries(options.content ?? {}).reduce(
      (result, [name, value]) => result.replaceAll(`{${name}}`, () => String(value)),
      text,
    )
    return this.applyCase(filled, options.case)
  }

  applyCase(text: string, wanted: TextOptions['case']): string {
    switch (wanted) {
      case 'text':
      case 'sentence':
        return stringTools.toSentenceCase(text)
      case 'upper':
        return text.toUpperCase()
      case 'lower':
        return text.toLowerCase()
      case 'title':
        return stringTools.toTitleCase(text)
      default:
        return text
    }
  }

  builtInStrings(): StringTable {
    return {
      customise: { 'en-us': 'customize' },
      favourite: { 'en-us': 'favorite' },
      postcode: { 'en-us': 'zip code' },
    }
  }

  private async fetch(): Promise<void> {
    const address = `${settings.serviceURL}getLanguageStrings.php?${encodeForm({ appcode: settings.appcode })}`
    const reply = await (earlyReply(address) ?? request(address))
    const answer = jsonOf(reply)
    if (isRecord(answer) && answer.success === true) this.setLanguageStrings(answer.languageStrings)
    this.hasFetched = true
    arrivals.tell()
  }
}

export const localiseText = new LocaliseText()

/** Both tables in one; where both have a text for a language, the second one's. */
function merge(table: StringTable, over: Record<string, unknown>): StringTable {
  const merged = { ...table }
  for (const [key, entry] of Object.entries(over)) {
    if (isRecord(entry)) merged[key] = { ...own(table, key), ...(entry as Entry) }
  }
  return merged
}
