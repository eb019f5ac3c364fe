import { phone } from '../../bridge/phone.ts'
import { platformInfo } from '../../core/platformInfo.ts'
import { request } from '../../core/request.ts'
import { Observable } from '../../screen/events.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { mask, maskElement } from '../../ui/mask.ts'
import { analyse } from './analyser.ts'
import { readNowPlaying, sourceOf, type NowPlayingSource } from './nowPlaying.ts'

interface AudioPlayerOptions {
  url?: string | null
  /** Somebody wants to draw the sound. */
  analyserEnabled?: boolean
  startNowPlaying?: boolean
}

/** Times in ms. */
const startCheck = 500
const startPatience = 20_000
const nextSongCheck = 10_000
/** A song that has just begun lasts a while. */
const sameSongCheck = 90_000
const nowPlayingPatience = 15_000

/** After so many failures the player no longer asks what a station plays. */
const mostFailures = 2

/**
 * Plays one radio stream, and asks the station what it plays. `events` tells *changed_state* and *changed_nowPlaying*:
 * listeners read what they need from the player.
 */
export class AudioPlayer {
  readonly events = new Observable()
  url: string | null
  wantsAnalyser: boolean
  playing = false
  element: HTMLAudioElement | undefined
  /** With access to the sound itself, which fewer stations allow. */
  hasSoundAccess = true
  context: AudioContext | undefined
  analyser: AnalyserNode | undefined
  /** Uncovers what the start of the stream has covered. */
  loadingAudioMask: () => void = () => {}
  startTimer: ReturnType<typeof setTimeout> | undefined
  song: string | null = null
  asksForSong = false
  songFailures = 0
  songTimer: ReturnType<typeof setTimeout> | undefined
  /** Counts the questions to the station: only the answer to the last one is taken. */
  private questions = 0

  constructor({ url = null, analyserEnabled = false, startNowPlaying = false }: AudioPlayerOptions = {}) {
    this.url = url
    this.wantsAnalyser = analyserEnabled
    if (startNowPlaying) this.startNowPlaying()
  }

  /** Starts the stream, or goes on with it. Until there is sound, a mask covers the container, or else the page. */
  play({ maskContainer }: { maskContainer?: HTMLElement | undefined } = {}): void {
    const audio = this.element
    if (audio && this.canGoOn(audio)) {
      this.playing = true
      setBackgroundMode(true)
      if (audio.paused) this.startElement(audio)
      this.events.fire('changed_state')
      return
    }
    this.stop()
    this.playing = true
    setBackgroundMode(true)
    this.hasSoundAccess = false
    try {
      this.load(maskContainer)
    } catch (error) {
      console.warn('This web view can play no sound', error)
      this.failed()
    }
  }

  pause(): void {
    this.element?.pause()
  }

  /** Ends the stream and its connection. */
  stop(): void {
    const audio = this.element
    if (!audio) return
    this.element = undefined
    this.loadingAudioMask()
    setBackgroundMode(false)
    audio.pause()
    audio.src = ''
    audio.load()
    this.playing = false
    this.events.fire('changed_state')
  }

  /** Chooses another stream, which `play` then starts. */
  setUrl(url: string | null): void {
    if (url === this.url) return
    this.url = url
    this.setSong(null)
    if (this.asksForSong) this.planQuestion(nextSongCheck)
    this.stop()
  }

  isPlaying(): boolean {
    this.playing ||= this.element !== undefined && isHeard(this.element)
    return this.playing
  }

  getUrl(): string | null {
    return this.url
  }

  getNowPlaying(): string | null {
    return this.song
  }

  getAnalyser(): AnalyserNode | undefined {
    return this.analyser
  }

  isAnalyserEnabled(): boolean {
    return this.hasSoundAccess
  }

  startNowPlaying(): void {
    this.asksForSong = true
    void this.askForSong()
  }

  stopNowPlaying(): void {
    this.asksForSong = false
    this.questions++
    clearTimeout(this.songTimer)
    this.setSong(null)
  }

  /** The stream has had sound, and nothing has ended it since. */
  private canGoOn(audio: HTMLAudioElement): boolean {
    const isOpen = audio.getAttribute('src') === this.url && !audio.error && !audio.ended
    return isOpen && audio.currentTime > 0 && (audio.paused || isHeard(audio))
  }

  load(maskContainer?: HTMLElement): void {
    this.loadingAudioMask()
    this.loadingAudioMask = coverForStart(maskContainer)
    const audio = new Audio()
    this.element = audio
    const follow = (event: string, handler: () => void) =>
      // A stream that was dropped still tells of its end.
      audio.addEventListener(event, () => void (audio === this.element && handler()))
    follow('playing', () => this.waitForSound())
    follow('error', () => this.failed())
    follow('ended', () => this.failed())
    // What has come before may still be heard.
    follow('stalled', () => isHeard(audio) || this.failed())
    follow('waiting', () => this.fallSilent())
    follow('pause', () => this.fallSilent())
    if (this.hasSoundAccess) {
      audio.crossOrigin = 'anonymous'
      const context = this.wantsAnalyser ? this.getContext() : undefined
      this.analyser = context && analyse(audio, context)
    }
    audio.src = this.url ?? ''
    // Android's web view needs both to start without a tap.
    audio.autoplay = true
    audio.load()
    this.startElement(audio)
    // Some browsers never tell of a station that doesn't answer. Its sound may still come.
    setTimeout(() => {
      if (audio === this.element && audio.currentTime === 0) this.failed()
    }, startPatience)
  }

  private startElement(audio: HTMLAudioElement): void {
    // Old web views give no promise: there the events tell enough.
    const started = audio.play() as Promise<void> | undefined
    started?.then(
      () => audio === this.element && this.waitForSound(),
      () => audio === this.element && this.failed(),
    )
  }

  /** Waits for the first sound: a stream says that it plays before there is any. */
  waitForSound(): void {
    clearTimeout(this.startTimer)
    if (!this.element) return
    if (this.element.currentTime > 0) this.started()
    else this.startTimer = setTimeout(() => this.waitForSound(), startCheck)
  }

  started(): void {
    this.loadingAudioMask()
    setBackgroundMode(true)
    this.playing = true
    this.events.fire('changed_state')
  }

  failed(): void {
    if (this.hasSoundAccess) {
      this.hasSoundAccess = false
      this.element?.pause()
      this.load()
      return
    }
    this.loadingAudioMask()
    setBackgroundMode(false)
    this.playing = false
    this.events.fire('changed_state')
  }

  /** The phone has paused the stream for a call, or the next sound is still on its way. */
  private fallSilent(): void {
    if (!this.element?.currentTime) return
    this.playing = false
    this.events.fire('changed_state')
  }

  /** A page may have few of these: the first that works is kept. */
  getContext(): AudioContext | undefined {
    if (this.context) return this.context
    const context = new AudioContext()
    if (context.state !== 'suspended') this.context = context
    return this.context
  }

  songSource(streamUrl = this.url): NowPlayingSource | undefined {
    return sourceOf(streamUrl)
  }

  /** Asks the station what it plays, and plans the next question. */
  async askForSong(): Promise<void> {
    if (!this.asksForSong) return
    clearTimeout(this.songTimer)
    const asked = ++this.questions
    const source = this.songSource()
    const reply = source && (await request(source.url, { timeout: nowPlayingPatience }))
    if (asked !== this.questions) return
    const text = source && reply?.ended === 'answer' ? readNowPlaying(source, reply.text) : undefined
    if (text === undefined) {
      this.songFailed()
      return
    }
    const isNextSong = this.song !== null && text !== this.song
    this.setSong(text)
    this.planQuestion(isNextSong ? sameSongCheck : nextSongCheck)
  }

  /** Nobody asks again until the next `startNowPlaying`. */
  songFailed(): void {
    this.songFailures++
    if (this.songFailures > mostFailures) this.stopNowPlaying()
  }

  private planQuestion(delay: number): void {
    clearTimeout(this.songTimer)
    this.questions++
    this.songTimer = setTimeout(() => void this.askForSong(), delay)
  }

  private setSong(text: string | null): void {
    if (text === this.song) return
    this.song = text
    this.events.fire('changed_nowPlaying')
  }
}

/** Patches may put another class here. */
export const audio = { AudioPlayer }

function isHeard({ paused, error, readyState }: HTMLAudioElement): boolean {
  return !paused && !error && readyState > HTMLMediaElement.HAVE_CURRENT_DATA
}

function coverForStart(container: HTMLElement | undefined): () => void {
  const msg = localiseText.getText('tab-streaming|text|starting stream', { case: 'title' })
  if (container) return maskElement({ el: container }, { msg })
  mask.show({ msg })
  let isCovered = true
  return () => {
    // The page has one mask: a later one may be somebody else's.
    if (isCovered) mask.hide()
    isCovered = false
  }
}

/** Lets the phone go on playing while another app is in front. */
function setBackgroundMode(isOn: boolean): void {
  const mode = platformInfo.isNative() ? phone()?.plugins.backgroundMode : undefined
  if (isOn) mode?.enable()
  else mode?.disable()
}
