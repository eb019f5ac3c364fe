import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import { areaFolder, areaJson } from '../areas.mjs'

/** `radioListeners`: the open streams. */
export const remember = () => ({ radioListeners: new Set() })

export const settings = (address) => ({
  live365Domain: `${new URL(address).host}/services/live365`,
  live365ApiURL: `${address}/services/live365`,
  youtubeThumbnailHost: `${address}/youtube`,
  facebookPictureURL: `${address}/facebook/`,
  twitterWebURL: `${address}/viewer?url=twitter/`,
})

const tune = join(import.meta.dirname, '../apps/wrenfold/images/tune.wav')
const wavHeader = 44
/** Browsers start once they have a good piece of a stream: it has so many samples for one of the tune. */
const fineness = 4
/** Seconds that a new listener gets at once, as from any station. */
const headStart = 4

const songs = [
  'The Loft Band - Flour on the Keys',
  'Nell Ashby - Rain on the Lock Gates, Light in the Kitchen Window',
]

/** A tune that never ends, at the speed at which it is heard. */
async function* broadcast(pitch) {
  const file = await readFile(tune)
  const sound = file.subarray(wavHeader)
  const perSecond = Math.round(file.readUInt32LE(24) * pitch)
  yield streamHeader(perSecond * fineness)
  for (let second = 0, at = 0; ; second++, at = (at + perSecond) % sound.length) {
    const samples = new Int16Array(perSecond * fineness)
    for (let i = 0; i < samples.length; i++) {
      samples[i] = (sound[(at + Math.floor(i / fineness)) % sound.length] - 128) * 256
    }
    yield Buffer.from(samples.buffer)
    if (second >= headStart) await wait(1000)
  }
}

/** Of a WAV file with one channel of 16 bits, whose length nobody knows. */
function streamHeader(rate) {
  const header = Buffer.from('RIFF....WAVEfmt ....................data....')
  const fields = [
    [4, 0xffffffff],
    [16, 16],
    [20, 0x00010001],
    [24, rate],
    [28, rate * 2],
    [32, 0x00100002],
    [40, 0xffffffff],
  ]
  for (const [position, value] of fields) header.writeUInt32LE(value, position)
  return header
}

function station(pitch) {
  return ({ world }) => {
    const body = Readable.from(broadcast(pitch))
    world.radioListeners.add(body)
    body.on('close', () => world.radioListeners.delete(body))
    return { type: 'audio/wav', headers: { 'Cache-Control': 'no-store' }, body }
  }
}

/** A feed whose times stay young: `ago` says how many minutes. */
async function feed(name, address, time) {
  const posts = await areaJson('media', name, address)
  return posts.map(({ ago, ...post }) => ({ ...post, ...time(new Date(Date.now() - ago * 60_000)) }))
}

export const endpoints = {
  'GET services/radio/stream/mill': station(1),
  'GET services/live365/tide7': station(0.8),
  'GET currentsong': () => ({ body: songs[Math.floor(Date.now() / 60_000) % songs.length] }),
  'GET services/live365/station/tide7': () => ({
    body: { 'current-track': { title: 'Slack Water', artist: 'The Ferrymen' } },
  }),
  /** Breaks all streams off, as a lost connection does. */
  'POST radio/breakOff': ({ world }) => {
    for (const stream of world.radioListeners) stream.destroy()
    return { body: {} }
  },

  'GET services/getVideoDirectory.php': async ({ address }) => ({
    body: await areaJson('media', 'videos.json', address),
  }),
  'POST services/getYoutubeVideoInfo.php': ({ form, address }) => {
    if (form.video_id !== 'teapot00001') return { body: { success: '' } }
    const url = encodeURIComponent(`${address}/cdn/apps/wrenfold-media/videos/tea.mp4`)
    const streams = [`url=${url}&mime=video/webm&itag=43`, `url=${url}&mime=video/mp4&itag=18`]
    return {
      body: { success: `status=ok&url_encoded_fmt_stream_map=${encodeURIComponent(streams.join(','))}` },
    }
  },
  'GET youtube/vi/teapot00001/0.jpg': picture('morning'),

  'GET services/facebook/pageInfo.php': async ({ address }) => ({
    body: await areaJson('media', 'page.json', address),
  }),
  'GET services/facebook/pageFeed.php': async ({ query, address }) => {
    const posts = await feed('posts.json', address, (date) => ({ updated_time: date.toISOString() }))
    const from = Number(query.next ?? 0)
    const next = from + 5
    const paging = next < posts.length ? { next: String(next) } : {}
    return { body: { data: posts.slice(from, next), paging } }
  },
  'GET facebook/1855/picture': picture('icon'),

  'GET services/twitter/userInfo.php': async ({ query, address }) => {
    const accounts = await areaJson('media', 'accounts.json', address)
    return { body: accounts[query.screen_name] ?? { errors: [{ message: 'User not found.' }] } }
  },
  'GET services/twitter/userTimeline.php': async ({ query, address }) => {
    const tweets = await feed('tweets.json', address, (date) => ({ created_at: date.toUTCString() }))
    return { body: tweets.filter(({ user }) => user.screen_name === query.screen_name) }
  },
}

function picture(name) {
  return ({ address }) => ({
    status: 302,
    headers: { Location: `${address}/cdn/apps/wrenfold-media/images/${name}.svg` },
  })
}
