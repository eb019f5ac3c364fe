import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AudioPlayer } from './audioPlayer.ts'

/** The sound of a station, under the hands of the test. */
class FakeAudio extends EventTarget {
  static made: FakeAudio[] = []
  src = ''
  currentTime = 0
  readyState = 0
  paused = true
  ended = false
  autoplay = false
  error: object | null = null
  rejectPlay: (reason: Error) => void = () => {}

  constructor() {
    super()
    FakeAudio.made.push(this)
  }
  getAttribute = () => this.src
  load = () => {}
  play() {
    this.paused = false
    return new Promise<void>((_resolve, reject) => (this.rejectPlay = reject))
  }
  pause() {
    this.paused = true
  }
  tell(event: string, state: Partial<FakeAudio> = {}) {
    Object.assign(this, state)
    this.dispatchEvent(new Event(event))
  }
}

const backgroundMode = { enable: vi.fn(), disable: vi.fn() }
const isKeptAlive = () =>
  (backgroundMode.enable.mock.invocationCallOrder.at(-1) ?? 0) >
  (backgroundMode.disable.mock.invocationCallOrder.at(-1) ?? 0)
const isCovered = () => document.querySelector('.x-mask') !== null

beforeEach(() => {
  vi.useFakeTimers()
  FakeAudio.made = []
  vi.stubGlobal('Audio', FakeAudio)
  vi.stubGlobal('HTMLMediaElement', { HAVE_CURRENT_DATA: 2 })
  vi.stubGlobal('plugins', { backgroundMode })
  vi.stubGlobal('device', { platform: 'Android' })
  vi.stubGlobal('navigator', { userAgent: 'Android' })
})

afterEach(() => vi.useRealTimers())

function playing(url = 'http://a.test/1') {
  const player = new AudioPlayer({ url })
  const seen: boolean[] = []
  player.events.on('changed_state', () => seen.push(player.isPlaying()))
  player.play()
  const audio = FakeAudio.made.at(-1)!
  const sound = () => {
    audio.tell('playing', { readyState: 4, currentTime: 1 })
  }
  return { player, audio, seen, sound }
}

test('a station plays from its first sound on, and goes on without a new start', () => {
  const { player, audio, seen } = playing()
  expect(isCovered()).toBe(true)
  audio.tell('playing', { readyState: 4 })
  expect(seen).toEqual([])
  audio.currentTime = 0.1
  vi.advanceTimersByTime(500)
  expect(seen).toEqual([true])
  expect(isCovered()).toBe(false)
  player.play()
  expect(seen).toEqual([true, true])
  expect(FakeAudio.made).toHaveLength(1)
})

test.each([
  ['refuses', (audio: FakeAudio) => audio.tell('error', { error: {} })],
  ['sends nothing', (audio: FakeAudio) => audio.tell('stalled')],
  ['does not answer', () => vi.advanceTimersByTime(20_000)],
])('a station that %s is not shown as playing, and a tap tries again', (_case, fail) => {
  const { player, audio, seen } = playing()
  fail(audio)
  expect(seen).toEqual([false])
  expect([isCovered(), isKeptAlive()]).toEqual([false, false])
  player.play()
  expect(FakeAudio.made).toHaveLength(2)
  expect(isKeptAlive()).toBe(true)
})

test('after a gap the station is heard again, also in the background', () => {
  const { audio, seen, sound } = playing()
  sound()
  // What has come before still plays.
  audio.tell('stalled')
  expect(isKeptAlive()).toBe(true)
  audio.tell('waiting', { readyState: 2 })
  audio.tell('stalled')
  expect(isKeptAlive()).toBe(false)
  sound()
  expect(seen).toEqual([true, false, false, true])
  expect(isKeptAlive()).toBe(true)
})

test('what a station that was left still tells does not touch the next one', async () => {
  const { player, audio } = playing()
  player.setUrl('http://a.test/2')
  player.play()
  audio.tell('stalled')
  audio.rejectPlay(new Error('AbortError'))
  await vi.advanceTimersByTimeAsync(1000)
  expect([player.isPlaying(), isCovered(), isKeptAlive()]).toEqual([true, true, true])
  player.stop()
  expect(isCovered()).toBe(false)
})

/** Answers by hand, in any order. */
function station() {
  const answers: ((text: string) => Promise<void>)[] = []
  const ask = vi.fn(
    (_url: string) =>
      new Promise<Response>((resolve) => {
        answers.push(async (text) => {
          resolve(new Response(text))
          await vi.advanceTimersByTimeAsync(0)
        })
      }),
  )
  vi.stubGlobal('fetch', ask)
  return { answers, ask }
}

test('the next song is asked for soon, and later once one has just begun; only one question runs', async () => {
  const { answers, ask } = station()
  const player = new AudioPlayer({ url: 'http://a.test:81/stream/7', startNowPlaying: true })
  expect(ask.mock.calls[0]?.[0]).toBe('http://a.test:81/currentsong?sid=7')
  await answers[0]?.('One')
  await vi.advanceTimersByTimeAsync(10_000)
  await answers[1]?.('Two')
  await vi.advanceTimersByTimeAsync(89_000)
  expect(ask).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(1000)
  expect(ask).toHaveBeenCalledTimes(3)

  player.setUrl('http://b.test/stream/8')
  player.startNowPlaying()
  await answers[2]?.('Of the old station')
  expect(player.getNowPlaying()).toBeNull()
  await answers[3]?.('Three')
  expect(player.getNowPlaying()).toBe('Three')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(ask).toHaveBeenCalledTimes(5)
  player.stopNowPlaying()
})

test('a failure ends the questions until the next start, the third one takes the text away', async () => {
  const { answers, ask } = station()
  const player = new AudioPlayer({ url: 'http://a.test/stream/7', startNowPlaying: true })
  await answers[0]?.('x'.repeat(200))
  for (const failures of [1, 2]) {
    player.startNowPlaying()
    await answers[failures]?.('x'.repeat(201))
    expect(player.getNowPlaying()).toHaveLength(200)
  }
  await vi.advanceTimersByTimeAsync(100_000)
  expect(ask).toHaveBeenCalledTimes(3)
  player.setUrl('http://a.test/plain')
  player.startNowPlaying()
  expect([player.getNowPlaying(), player.asksForSong]).toEqual([null, false])
})
