import { readJson } from '../../core/json.ts'
import { settings } from '../../core/settings.ts'
import { objectTools } from '../../core/tools/object.ts'

/** Where a station says what it plays. */
export interface NowPlayingSource {
  url: string
  type: 'text' | 'json'
  /** Where a JSON answer has the texts: one for the whole line, or title and artist apart. */
  parse: { nowPayingText: string | null; currentTrack: string | null; currentArtist: string | null }
}

/** A longer text is a web page, not the name of a song. */
const longestText = 200

/** Finds the source of a stream by its address; undefined for a station that tells nothing. */
export function sourceOf(streamUrl: string | null): NowPlayingSource | undefined {
  const address = streamUrl && parsed(streamUrl)
  if (!address) return undefined
  const [, ...stations] = streamUrl.split(`${settings.live365Domain}/`)
  const stationId = stations.map((text) => /^[a-z\d]+/i.exec(text)?.[0]).find(Boolean)
  if (stationId) {
    return {
      url: `${settings.live365ApiURL}/station/${stationId}`,
      type: 'json',
      parse: {
        nowPayingText: null,
        currentTrack: 'current-track.title',
        currentArtist: 'current-track.artist',
      },
    }
  }
  const { protocol, host, pathname } = address
  const [, streamId] = /\/stream\/([a-z\d]+)/i.exec(pathname) ?? []
  if (!streamId) return undefined
  return {
    url: `${protocol}//${host}/currentsong?sid=${streamId}`,
    type: 'text',
    parse: { nowPayingText: null, currentTrack: null, currentArtist: null },
  }
}

/** The line in a station's answer: null when it names no song, undefined when the answer is none. */
export function readNowPlaying({ type, parse }: NowPlayingSource, reply: string): string | null | undefined {
  if (type === 'text') {
    if (reply.length <= longestText) return reply
    console.warn('Invalid now playing data')
    return undefined
  }
  const answer = readJson(reply)
  if (answer === null) return undefined
  const text = (path: string | null) =>
    path ? (objectTools.getProperty(answer, path, { expectedType: 'string' }) as string | null) : null
  const parts = [text(parse.currentTrack), text(parse.currentArtist)].filter((part) => part !== null)
  return text(parse.nowPayingText) ?? (parts.join(' - ') || null)
}

function parsed(address: string): URL | undefined {
  try {
    return new URL(address)
  } catch {
    return undefined
  }
}
