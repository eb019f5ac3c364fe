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
  _url: string | null
  _analyserEnabled: boolean
  _isPlaying = false
  _audio: HTMLAudioElement | undefined
  /** With access to the sound itself, which fewer stations allow. */
  _crossOriginEnabled = true
  _audioContext: AudioContext | undefined
  _analyser: AnalyserNode | undefined
  /** Uncovers what the start of the stream has covered. */
  loadingAudioMask: () => void = () => {}
  _detectStartTimeout: ReturnType<typeof setTimeout> | undefined
  _nowPlaying: string | null = null
  _nowPlayingEnabled = false
  _nowPlayingErrors = 0
  _nowPlayingTimeout: ReturnType<typeof setTimeout> | undefined
  /** Counts the questions to the station: only the answer to the last one is taken. */
  _nowPlayingAsked = 0

  constructor({ url = null, analyserEnabled = false, startNowPlaying = false }: AudioPlayerOptions = {}) {
    this._url = url
    this._analyserEnabled = analyserEnabled
    if (startNowPlaying) this.startNowPlaying()
  }

  /** Starts the stream, or goes on with it. Until there is sound, a mask covers the container, or else the page. */
  play({ maskContainer }: { maskContainer?: HTMLElement | undefined } = {}): void {
    const audio = this._audio
    if (audio && this._canGoOn(audio)) {
      this._isPlaying = true
      setBackgroundMode(true)
      if (audio.paused) this._startElement(audio)
      this.events.fire('changed_state')
      return
    }
    this.stop()
    this._isPlaying = true
    setBackgroundMode(true)
    this._crossOriginEnabled = false
    try {
      this._loadAudio(maskContainer)
    } catch (error) {
      console.warn('This web view can play no sound', error)
      this._loadAudio_error()
    }
  }

  pause(): void {
    this._audio?.pause()
  }

  /** Ends the stream and its connection. */
  stop(): void {
    const audio = this._audio
    if (!audio) return
    this._audio = undefined
    this.loadingAudioMask()
    setBackgroundMode(false)
    audio.pause()
    audio.src = ''
    audio.load()
    this._isPlaying = false
    this.events.fire('changed_state')
  }

  /** Chooses another stream, which `play` then starts. */
  setUrl(url: string | null): void {
    if (url === this._url) return
    this._url = url
    this._setNowPlaying(null)
    if (this._nowPlayingEnabled) this._planNowPlaying(nextSongCheck)
    this.stop()
  }

  isPlaying(): boolean {
    this._isPlaying ||= this._audio !== undefined && isHeard(this._audio)
    return this._isPlaying
  }

  getUrl(): string | null {
    return this._url
  }

  getNowPlaying(): string | null {
    return this._nowPlaying
  }

  getAnalyser(): AnalyserNode | undefined {
    return this._analyser
  }

  isAnalyserEnabled(): boolean {
    return this._crossOriginEnabled
  }

  startNowPlaying(): void {
    this._nowPlayingEnabled = true
    void this._updateNowPlaying()
  }

  stopNowPlaying(): void {
    this._nowPlayingEnabled = false
    this._nowPlayingAsked++
    clearTimeout(this._nowPlayingTimeout)
    this._setNowPlaying(null)
  }

  /** The stream has had sound, and nothing has ended it since. */
  _canGoOn(audio: HTMLAudioElement): boolean {
    const isOpen = audio.getAttribute('src') === this._url && !audio.error && !audio.ended
    return isOpen && audio.currentTime > 0 && (audio.paused || isHeard(audio))
  }

  _loadAudio(maskContainer?: HTMLElement): void {
    this.loadingAudioMask()
    this.loadingAudioMask = coverForStart(maskContainer)
    const audio = new Audio()
    this._audio = audio
    const follow = (event: string, handler: () => void) =>
      // A stream that was dropped still tells of its end.
      audio.addEventListener(event, () => void (audio === this._audio && handler()))
    follow('playing', () => this._loadAudio_detectStart())
    follow('error', () => this._loadAudio_error())
    follow('ended', () => this._loadAudio_error())
    // What has come before may still be heard.
    follow('stalled', () => isHeard(audio) || this._loadAudio_error())
    follow('waiting', () => this._fallSilent())
    follow('pause', () => this._fallSilent())
    if (this._crossOriginEnabled) {
      audio.crossOrigin = 'anonymous'
      const context = this._analyserEnabled ? this._getAudioContext() : undefined
      this._analyser = context && analyse(audio, context)
    }
    audio.src = this._url ?? ''
    // Android's web view needs both to start without a tap.
    audio.autoplay = true
    audio.load()
    this._startElement(audio)
    // Some browsers never tell of a station that doesn't answer. Its sound may still come.
    setTimeout(() => {
      if (audio === this._audio && audio.currentTime === 0) this._loadAudio_error()
    }, startPatience)
  }

  _startElement(audio: HTMLAudioElement): void {
    // Old web views give no promise: there the events tell enough.
    const started = audio.play() as Promise<void> | undefined
    started?.then(
      () => audio === this._audio && this._loadAudio_detectStart(),
      () => audio === this._audio && this._loadAudio_error(),
    )
  }

  /** Waits for the first sound: a stream says that it plays before there is any. */
  _loadAudio_detectStart(): void {
    clearTimeout(this._detectStartTimeout)
    if (!this._audio) return
    if (this._audio.currentTime > 0) this._loadAudio_playing()
    else this._detectStartTimeout = setTimeout(() => this._loadAudio_detectStart(), startCheck)
  }

  _loadAudio_playing(): void {
    this.loadingAudioMask()
    setBackgroundMode(true)
    this._isPlaying = true
    this.events.fire('changed_state')
  }

  _loadAudio_error(): void {
    if (this._crossOriginEnabled) {
      this._crossOriginEnabled = false
      this._audio?.pause()
      this._loadAudio()
      return
    }
    this.loadingAudioMask()
    setBackgroundMode(false)
    this._isPlaying = false
    this.events.fire('changed_state')
  }

  /** The phone has paused the stream for a call, or the next sound is still on its way. */
  _fallSilent(): void {
    if (!this._audio?.currentTime) return
    this._isPlaying = false
    this.events.fire('changed_state')
  }

  /** A page may have few of these: the first that works is kept. */
  _getAudioContext(): AudioContext | undefined {
    if (this._audioContext) return this._audioContext
    const context = new AudioContext()
    if (context.state !== 'suspended') this._audioContext = context
    return this._audioContext
  }

  _nowPlayingApiInfo(streamUrl = this._url): NowPlayingSource | undefined {
    return sourceOf(streamUrl)
  }

  /** Asks the station what it plays, and plans the next question. */
  async _updateNowPlaying(): Promise<void> {
    if (!this._nowPlayingEnabled) return
    clearTimeout(this._nowPlayingTimeout)
    const asked = ++this._nowPlayingAsked
    const source = this._nowPlayingApiInfo()
    const reply = source && (await request(source.url, { timeout: nowPlayingPatience }))
    if (asked !== this._nowPlayingAsked) return
    const text = source && reply?.ended === 'answer' ? readNowPlaying(source, reply.text) : undefined
    if (text === undefined) {
      this._updateNowPlaying_didError()
      return
    }
    const isNextSong = this._nowPlaying !== null && text !== this._nowPlaying
    this._setNowPlaying(text)
    this._planNowPlaying(isNextSong ? sameSongCheck : nextSongCheck)
  }

  /** Nobody asks again until the next `startNowPlaying`. */
  _updateNowPlaying_didError(): void {
    this._nowPlayingErrors++
    if (this._nowPlayingErrors > mostFailures) this.stopNowPlaying()
  }

  _planNowPlaying(delay: number): void {
    clearTimeout(this._nowPlayingTimeout)
    this._nowPlayingAsked++
    this._nowPlayingTimeout = setTimeout(() => void this._updateNowPlaying(), delay)
  }

  _setNowPlaying(text: string | null): void {
    if (text === this._nowPlaying) return
    this._nowPlaying = text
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
