import { recordsIn } from '../core/isRecord.ts'
import { state } from '../core/state.ts'

const textKeys = [
  'business_name',
  'business_tagline',
  'app_icon',
  'about_image',
  'about_background',
  'phone_number',
  'website',
  'about_email',
  'description',
  'app_share_title',
  'app_share_message',
] as const

const addressKeys = ['line1', 'line2', 'town', 'county', 'postcode']

/** Monday first. */
export const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']

type TextKey = (typeof textKeys)[number]

/** The business as the about document describes it; what it lacks is empty. */
export interface Business extends Record<TextKey, string> {
  /** Street lines, town, county and postcode: always five. */
  address: string[]
  social_urls: { url: string; icon: string }[]
  hasOpeningTimes: boolean
}

export function business(): Business {
  const info = state.json_AboutInfo ?? {}
  const [address = {}] = recordsIn(info.address)
  const [times = {}] = recordsIn(info.opening_times)
  return {
    ...(Object.fromEntries(textKeys.map((key) => [key, text(info[key])])) as Record<TextKey, string>),
    address: addressKeys.map((key) => text(address[key])),
    social_urls: recordsIn(info.social_urls).map(({ url, icon }) => ({ url: text(url), icon: text(icon) })),
    hasOpeningTimes: days.some((day) => text(times[day]) !== ''),
  }
}

/** An empty list counts as an empty text. */
function text(value: unknown): string {
  return value == null ? '' : String(value)
}
