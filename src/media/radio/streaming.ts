import { html, nothing } from 'lit-html'
import { calls } from '../../core/calls.ts'
import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { platformInfo } from '../../core/platformInfo.ts'
import type { Tab } from '../../core/types.ts'
import { Button, Component, Panel, type Item, type PanelConfig } from '../../screen/index.ts'
import { lock } from '../../shell/lock.ts'
import { openTabScreen, TabScreen, type TabScreenOptions } from '../../shell/tabScreen.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { audio, type AudioPlayer } from './audioPlayer.ts'
import { Visualiser } from './visualiser.ts'

const text = localiseText.from('tab-streaming|button', { case: 'title' })

/** What stations send when they don't know their own song. */
const unknownSong = 'Unknown - Script'

/** The tab that the player tells of its changes: the one shown last. */
let listener: StreamingWidget | undefined

/** A radio tab: the player above the owner's own content. It goes on playing when the tab is left. */
export class StreamingWidget extends TabScreen {
  streamUrl: string | null
  isPlaying = false
  declare content: Panel
  declare controls: Panel
  declare visualiser: Visualiser
  declare songLine: Component
  declare playButton: Button

  constructor(title: string, options: TabScreenOptions & { streamUrl?: string | null } = {}) {
    super('streaming', '', title, options)
    this.widgetID = options.widgetID ?? `streaming_${this.tab?.tab_id}`
    this.streamUrl = this.tab ? streamOf(this.tab) : (options.streamUrl ?? null)
  }

  get player(): AudioPlayer {
    streaming.player ??= new audio.AudioPlayer({ analyserEnabled: true })
    return streaming.player
  }

  override panelConfig(): PanelConfig {
    return {
      cls: `w-streaming safearea_scroller_panel ${this.widgetID}`,
      listeners: { hide: () => this.rest(), unlock: () => this.unlocked() },
    }
  }

  override body(): Item {
    this.visualiser = new Visualiser(() => (this.isPlaying ? this.player.getAnalyser() : undefined))
    this.visualiser.setHidden(Number(this.tab?.disable_visualiser) === 1)
    this.songLine = new Component({ cls: 'now-playing', hidden: true })
    this.playButton = new Button({
      cls: 'playPause',
      ui: 'plain',
      label: text('start'),
      handler: () => this.playOrStop(),
    })
    this.controls = new Panel({
      cls: 'mediaPlayer',
      hidden: !this.streamUrl,
      items: [this.visualiser, this.songLine, { cls: 'controls', items: [this.playButton] }],
    })
    const blob = typeof this.tab?.tab_blob === 'string' ? this.tab.tab_blob : ''
    this.content = new Panel({
      cls: 'mainPanel',
      scroll: true,
      dockedItems: [this.controls],
      items: [{ xtype: 'component', cls: 'page-content', content: ownerHtml(blob) }],
    })
    return this.content
  }

  override onShow(): void {
    if (!this.streamUrl) return
    // What stands behind a login must not be heard without it.
    if (this.tab && lock.needsLogin(this.tab)) {
      lock.afterwards(() => this.unlocked())
      return
    }
    const player = this.player
    player.setUrl(this.streamUrl)
    this.listen()
    this.start()
    if (!isOff(this.tab?._now_playing)) player.startNowPlaying()
  }

  private unlocked(): void {
    if (listener !== this && this.panel.isVisible()) this.onShow()
  }

  private listen(): void {
    listener = this
    this.player.events
      .off('changed_state')
      .off('changed_nowPlaying')
      .on('changed_state', () => this.stateChanged())
      .on('changed_nowPlaying', () => this.songChanged())
  }

  private playOrStop(): void {
    const player = this.player
    const isOwn = player.isPlaying() && player.getUrl() === this.streamUrl
    // Another tab may have the player.
    if (listener !== this) this.listen()
    if (isOwn) this.stop()
    else this.onShow()
  }

  start(): void {
    // A podcast on a page that is left plays on, too.
    for (const sound of document.querySelectorAll('audio')) sound.pause()
    calls.stopContentAudio?.()
    // The same function again is no second listener.
    document.addEventListener('play', makeWay, true)
    this.player.play({ maskContainer: this.content.el })
  }

  stop(): void {
    this.player.stop()
  }

  /** Nobody sees the tab any more. */
  rest(): void {
    this.visualiser?.stop()
    if (listener === this) this.player.stopNowPlaying()
  }

  stateChanged(): void {
    const player = this.player
    if (player.isPlaying()) this.songChanged()
    this.showPlaying(player.isPlaying())
    this.visualiser.el.classList.toggle('no-analyser', !player.isAnalyserEnabled())
    this.visualiser.start()
  }

  songChanged(): void {
    this.setNowPlaying(this.player.getNowPlaying())
  }

  setNowPlaying(song: string | null): void {
    const shown = song === unknownSong ? '--' : song
    this.songLine.setContent(html`${shown ? html`<span class="icon"></span>${shown}` : nothing}`)
    this.songLine.setHidden(!shown)
  }

  _getIsPlaying(): boolean {
    return this.isPlaying
  }

  showPlaying(isPlaying: boolean): void {
    this.isPlaying = isPlaying
    this.controls.el.classList.toggle('isPlaying', isPlaying)
    const { el } = this.playButton
    el.classList.toggle('pause', isPlaying)
    el.setAttribute('aria-label', text(isPlaying ? 'pause' : 'start'))
  }
}

export const streaming = {
  /** The one player that all radio tabs share. */
  player: null as AudioPlayer | null,
  StreamingWidget,

  open(title: string, options: TabScreenOptions = {}): Panel {
    return openTabScreen(new streaming.StreamingWidget(title, options), options)
  },
}

/**
 * What the user plays on a page takes the place of the radio, whose own element stands on none. Players that stand on none
 * either call `stopRadio`.
 */
function makeWay({ target }: Event): void {
  if (target instanceof HTMLMediaElement && !target.muted) streaming.player?.stop()
}

/** Silences a station that only users may hear, once nobody is logged in. Its tab starts it again after the next login. */
export function stopLockedStream(): void {
  if (!listener?.tab || !lock.needsLogin(listener.tab)) return
  listener.stop()
  listener.rest()
  listener = undefined
}

/** The stream for this phone, or the only one that the owner has entered; null when the tab names none. */
function streamOf({ url }: Tab): string | null {
  const list = readJson(url)
  const streams: unknown = Array.isArray(list) ? list[0] : undefined
  if (!isRecord(streams)) return null
  const { apple_stream: apple, other_stream: other } = streams
  const stream = platformInfo.isDeviceOs(platformInfo.IOS) ? apple || other : other || apple
  return typeof stream === 'string' && stream ? stream : null
}

/** Switched off: 0 or an empty text. A tab that says nothing of it has it on. */
function isOff(value: unknown): boolean {
  return value !== undefined && value !== null && Number(value) === 0
}
