import { html, nothing } from 'lit-html'
import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { platformInfo } from '../../core/platformInfo.ts'
import type { Tab } from '../../core/types.ts'
import { Button, Component, Panel, type Item, type PanelConfig } from '../../screen/index.ts'
import { helpers } from '../../services/helpers.ts'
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
class StreamingWidget extends TabScreen {
  _streamUrl: string | null
  _isPlaying = false
  declare _mainPanelCmp: Panel
  declare _mediaPlayerCmp: Panel
  declare _visualiserCmp: Visualiser
  declare _nowPlayingCmp: Component
  declare _playPauseButton: Button

  constructor(title: string, options: TabScreenOptions & { streamUrl?: string | null } = {}) {
    super('streaming', '', title, options)
    this.widgetID = options.widgetID ?? `streaming_${this.tab?.tab_id}`
    this._streamUrl = this.tab ? streamOf(this.tab) : (options.streamUrl ?? null)
  }

  get _audioPlayer(): AudioPlayer {
    streaming.__streamingAudioPlayer ??= new audio.AudioPlayer({ analyserEnabled: true })
    return streaming.__streamingAudioPlayer
  }

  override _panelConfig(): PanelConfig {
    return {
      cls: `w-streaming safearea_scroller_panel ${this.widgetID}`,
      listeners: { hide: () => this._rest(), unlock: () => this._wasUnlocked() },
    }
  }

  override _mainPanel(): Item {
    this._visualiserCmp = new Visualiser(() =>
      this._isPlaying ? this._audioPlayer.getAnalyser() : undefined,
    )
    this._visualiserCmp.setHidden(Number(this.tab?.disable_visualiser) === 1)
    this._nowPlayingCmp = new Component({ cls: 'now-playing', hidden: true })
    this._playPauseButton = new Button({
      cls: 'playPause',
      ui: 'plain',
      label: text('start'),
      handler: () => this._playOrStop(),
    })
    this._mediaPlayerCmp = new Panel({
      cls: 'mediaPlayer',
      hidden: !this._streamUrl,
      items: [this._visualiserCmp, this._nowPlayingCmp, { cls: 'controls', items: [this._playPauseButton] }],
    })
    const blob = typeof this.tab?.tab_blob === 'string' ? this.tab.tab_blob : ''
    this._mainPanelCmp = new Panel({
      cls: 'mainPanel',
      scroll: true,
      dockedItems: [this._mediaPlayerCmp],
      items: [{ xtype: 'component', cls: 'page-content', content: ownerHtml(helpers.linkConvert(blob)) }],
    })
    return this._mainPanelCmp
  }

  override _event_show(): void {
    if (!this._streamUrl) return
    // What stands behind a login must not be heard without it.
    if (this.tab && lock.needsLogin(this.tab)) {
      lock.afterwards(() => this._wasUnlocked())
      return
    }
    const player = this._audioPlayer
    player.setUrl(this._streamUrl)
    this._listen()
    this._startStream()
    if (!isOff(this.tab?._now_playing)) player.startNowPlaying()
  }

  _wasUnlocked(): void {
    if (listener !== this && this.panel.isVisible()) this._event_show()
  }

  _listen(): void {
    listener = this
    this._audioPlayer.events
      .off('changed_state')
      .off('changed_nowPlaying')
      .on('changed_state', () => this._playerDidChangeState())
      .on('changed_nowPlaying', () => this._playerDidChangeNowPlaying())
  }

  _playOrStop(): void {
    const player = this._audioPlayer
    const isOwn = player.isPlaying() && player.getUrl() === this._streamUrl
    // Another tab may have the player.
    if (listener !== this) this._listen()
    if (isOwn) this._stopStream()
    else this._event_show()
  }

  _startStream(): void {
    this._audioPlayer.play({ maskContainer: this._mainPanelCmp.el })
  }

  _stopStream(): void {
    this._audioPlayer.stop()
  }

  /** Nobody sees the tab any more. */
  _rest(): void {
    this._visualiserCmp?.stop()
    if (listener === this) this._audioPlayer.stopNowPlaying()
  }

  _playerDidChangeState(): void {
    const player = this._audioPlayer
    if (player.isPlaying()) this._playerDidChangeNowPlaying()
    this._setIsPlaying(player.isPlaying())
    this._visualiserCmp.el.classList.toggle('no-analyser', !player.isAnalyserEnabled())
    this._visualiserCmp.start()
  }

  _playerDidChangeNowPlaying(): void {
    this.setNowPlaying(this._audioPlayer.getNowPlaying())
  }

  setNowPlaying(song: string | null): void {
    const shown = song === unknownSong ? '--' : song
    this._nowPlayingCmp.setContent(html`${shown ? html`<span class="icon"></span>${shown}` : nothing}`)
    this._nowPlayingCmp.setHidden(!shown)
  }

  _getIsPlaying(): boolean {
    return this._isPlaying
  }

  _setIsPlaying(isPlaying: boolean): void {
    this._isPlaying = isPlaying
    this._mediaPlayerCmp.el.classList.toggle('isPlaying', isPlaying)
    const { el } = this._playPauseButton
    el.classList.toggle('pause', isPlaying)
    el.setAttribute('aria-label', text(isPlaying ? 'pause' : 'start'))
  }
}

export const streaming = {
  /** The one player that all radio tabs share. */
  __streamingAudioPlayer: null as AudioPlayer | null,
  StreamingWidget,

  createStreamingWidgetTab(title: string, options: TabScreenOptions = {}): Panel {
    return openTabScreen(new streaming.StreamingWidget(title, options), options)
  },
}

/** Silences a station that only users may hear, once nobody is logged in. Its tab starts it again after the next login. */
export function stopLockedStream(): void {
  if (!listener?.tab || !lock.needsLogin(listener.tab)) return
  listener._stopStream()
  listener._rest()
  listener = undefined
}

/** The stream for this phone; null when the tab names none. */
function streamOf({ url }: Tab): string | null {
  const list = readJson(url)
  const streams: unknown = Array.isArray(list) ? list[0] : undefined
  const key = platformInfo.isDeviceOs(platformInfo.IOS) ? 'apple_stream' : 'other_stream'
  const stream = isRecord(streams) ? streams[key] : undefined
  return typeof stream === 'string' && stream ? stream : null
}

/** Switched off: 0 or an empty text. A tab that says nothing of it has it on. */
function isOff(value: unknown): boolean {
  return value !== undefined && value !== null && Number(value) === 0
}
