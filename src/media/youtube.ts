import { isRecord } from '../core/isRecord.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { escapeRegExp } from '../core/tools/escapeRegExp.ts'
import { mask } from '../ui/mask.ts'

/** Time in ms for a lookup: the app is covered until it ends. */
const patience = 10_000

/** Finds the film itself behind a link to YouTube. */
export const youtube = {
  /** The id in a link to a video; false for any other address. */
  idFromUrl(url: string): string | false {
    const { youtubeShortHost, youtubeHost } = settings
    const page = `${escapeRegExp(youtubeHost)}/(?:embed/|v/|watch\\?v=|watch\\?\\S+&v=)`
    const link = new RegExp(
      `^(?:https?://)?(?:www\\.)?(?:${escapeRegExp(youtubeShortHost)}/|${page})([\\w-]{11})\\S*$`,
    )
    return link.exec(url)?.[1] ?? false
  },

  /** Gives the address of the film as MP4, or false when there is none. A lost connection gives nothing at all. */
  async getVideoUrl(youtubeId: string, callback: (url: string | false) => void): Promise<void> {
    mask.show()
    const form = { video_id: youtubeId, asv: 3, el: 'detailpage', hl: 'en_US' }
    const reply = await request(`${settings.serviceURL}getYoutubeVideoInfo.php`, { form, timeout: patience })
    mask.hide()
    if (reply.ended !== 'answer') {
      console.warn('The video could not be looked up', reply)
      return
    }
    const answer = jsonOf(reply)
    const info = isRecord(answer) && typeof answer.success === 'string' ? answer.success : ''
    callback(streamIn(info))
  },

  thumbnailOf(youtubeId: string): string {
    return `${settings.youtubeThumbnailHost}/vi/${youtubeId}/0.jpg`
  },
}

/** Links from a phone's browser, shorts and playlists have no id that `idFromUrl` finds, but they are no films either. */
export function isYoutubePage(url: string): boolean {
  return `.${url.split('/')[2]}`.endsWith(`.${settings.youtubeHost}`)
}

/** The first MP4 stream that the information about a video lists. */
export function streamIn(info: string): string | false {
  for (const entry of cut(streamMapIn(info), ',')) {
    const pairs = cut(entry, '&').flatMap((pair) => {
      const [, name, value] = /^([^=]+)=(.+)$/s.exec(pair) ?? []
      return name && value ? [{ name, value }] : []
    })
    const valueOf = (wanted: string) => pairs.find(({ name }) => name === wanted)?.value
    const url = valueOf('url')
    if (!url || !valueOf('mime')?.includes('mp4')) continue
    const others = pairs.filter(({ name }) => name !== 'url').map(({ name, value }) => `${name}=${value}&`)
    return `${url}?${others.join('')}`
  }
  return false
}

/** The list of streams as text; empty when there is none, or none that can be read. */
function streamMapIn(info: string): string {
  try {
    const [, map = ''] = /&url_encoded_fmt_stream_map=([^&"]*)/.exec(decodeURI(info)) ?? []
    // The map may hold escapes, like a text in JSON.
    return decodeURIComponent(JSON.parse(`"${map}"`) as string)
  } catch {
    return ''
  }
}

/** Cuts a text at a sign, but not inside quotes, which are dropped. */
function cut(text: string, separator: string): string[] {
  const parts = ['']
  let quote = ''
  let before = ''
  for (const sign of text) {
    if (quote ? sign === quote && before !== '\\' : sign === '"' || sign === "'") quote = quote ? '' : sign
    else if (sign === separator && !quote) parts.push('')
    else parts[parts.length - 1] += sign
    before = sign
  }
  return parts
}
