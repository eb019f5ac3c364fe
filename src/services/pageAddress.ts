import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { queryString } from '../core/queryString.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { version } from '../core/version.ts'
import { userSession } from './session.ts'

const documents = /\.(mpeg4|3gpp|mov|avi|mpegps|wmv|flv|ogg|docx?|xlsx?|pptx?|pdf|tiff|svg|eps|ps|ttf|xps)$/i

/** Sites of others that the player itself leads to, and their subdomains. */
const outsiders = [
  'mapServiceHost',
  'youtubeHost',
  'youtubeShortHost',
  'twitterTweetPageURL',
  'twitterApiURL',
  'facebookSharePageURL',
] as const

/** What pages are told of the user, as far as it is known: headers in the native shell, parameters elsewhere. */
function identity(): { header: string; parameter: string; value: string }[] {
  const lat = local.getItem('lat')
  const lon = local.getItem('lon')
  const { defaultLoc } = state
  const isLocated =
    lat !== null && lon !== null && Number(lat) !== defaultLoc.lat && Number(lon) !== defaultLoc.lon
  const values: [header: string, parameter: string, value: unknown][] = [
    ['X-APP-USER-ID', 'appUserId', String(userSession.getUserId() ?? '') || null],
    ['X-APP-USER-EMAIL', 'appUserEmail', local.getItem('user_email')],
    ['X-APP-DEVICE-UUID', 'appDeviceUuid', state.device_uuid],
    ['X-APP-DEVICE-TOKEN', 'appDeviceToken', state.device_token],
    ['X-APP-DEVICE-LOCATION', 'appDeviceLocation', isLocated && `${lat},${lon}`],
  ]
  return values.flatMap(([header, parameter, value]) =>
    typeof value === 'string' ? { header, parameter, value } : [],
  )
}

function appHeaders(options?: { url?: undefined }): Record<string, string>
function appHeaders(options: { url: string }): string
/** The headers that tell a page who the user is. With an address: that address, with the values it asks for. */
function appHeaders({ url }: { url?: string | undefined } = {}): Record<string, string> | string {
  const known = identity()
  if (url === undefined) return Object.fromEntries(known.map(({ header, value }) => [header, value]))

  const wantsAll = Boolean(queryString.getParam({ url, name: 'allHeaderVars' }))
  const start = (wantsAll && queryString.removeParam({ url, name: 'allHeaderVars' })) || url
  return known.reduce((address, { parameter: name, value: plain }) => {
    // A fragment counts to the last value.
    const [asked] = String(queryString.getParam({ url: address, name })).split('#')
    if (!wantsAll && asked !== `[${name}]`) return address
    // Only what would end the value or change it is encoded: the pages take the rest as it is.
    const value = plain.replace(/[&#+]/g, encodeURIComponent)
    return queryString.addParam({ url: address, name, value }) || address
  }, start)
}

/** Addresses as the in-app browser needs them. */
export const pageAddress = {
  appHeaders,

  /** Whether the page is one of those that have nothing to do with the business: they are not told who the user is. */
  isOutside(url: string): boolean {
    const host = `.${hostOf(url)}`
    return outsiders.some((name) => host.endsWith(`.${hostOf(settings[name])}`))
  },

  /** The viewer page for a document that this device can't show, else the address itself. */
  refactorUrl(url: string): string {
    const { ANDROID, IOS } = platformInfo
    const isAndroid = platformInfo.isDeviceOs(ANDROID)
    const address = encodeURIComponent(url)
    if (pageAddress.isPDF(url)) {
      const isWebOnIos = platformInfo.isDeviceOs(IOS) && !platformInfo.isNative()
      return isAndroid || isWebOnIos || settings.IS_SCREENSHOTS_APP
        ? `${settings.pdfViewerURL}?url=${address}&appcode=${settings.appcode}`
        : url
    }
    return isAndroid && pageAddress.isNotWebpage(url)
      ? `${settings.documentViewerURL}?url=${address}&embedded=true`
      : url
  },

  /** Whether the web app can show a page in a frame, which would stay empty otherwise. */
  canDisplayInApp(url: string): boolean {
    if (platformInfo.isNative()) return true
    if (location.protocol === 'https:' && /^http:/i.test(url)) return false
    const isOldIos = version.equalToOrAboveVersion('11', platformInfo.getDeviceOsVersion()) === false
    return !(isOldIos && platformInfo.isWebappInstalled())
  },

  isNotWebpage(url: string): boolean {
    return !isNoFile(url) && documents.test(url)
  },

  isPDF(url: string): boolean {
    return !isNoFile(url) && /\.pdf$/i.test(url)
  },
}

export function isAudio(url: string): boolean {
  return !isNoFile(url) && /\.mp3$/i.test(url)
}

/** "Call us" is no page: the phone has an app of its own for it. */
export function isForPhoneApp(url: string): boolean {
  return /^(sms|tel|mailto|whatsapp):/i.test(url)
}

/** The text of a message may end with the name of a file, and a whole site may be called like one: "https://example.ps". */
function isNoFile(url: string): boolean {
  return isForPhoneApp(url) || /^https?:\/\/[^/?#]*\.(ps|mov)$/i.test(url)
}

function hostOf(address: string): string {
  return address
    .replace(/^https?:\/\/(www\.)?/i, '')
    .replace(/[/:?#].*/, '')
    .toLowerCase()
}
