import { publish, publishModule } from '../../core/publish.ts'
import { addOlderNames, moveMethods } from '../../core/publishedMethods.ts'
import { audio, AudioPlayer } from './audioPlayer.ts'
import { streaming, StreamingWidget } from './streaming.ts'

/** What patches find of the radio on the page. */
export function publishNames(): void {
  publishModule('', audio)
  publish(streaming, [], { __streamingAudioPlayer: 'player', createStreamingWidgetTab: 'open' })
  moveMethods(AudioPlayer, {
    _loadAudio: 'load',
    _loadAudio_detectStart: 'waitForSound',
    _loadAudio_playing: 'started',
    _loadAudio_error: 'failed',
    _getAudioContext: 'getContext',
    _nowPlayingApiInfo: 'songSource',
    _updateNowPlaying: 'askForSong',
    _updateNowPlaying_didError: 'songFailed',
  })
  addOlderNames(AudioPlayer, {
    _url: 'url',
    _analyserEnabled: 'wantsAnalyser',
    _isPlaying: 'playing',
    _audio: 'element',
    _crossOriginEnabled: 'hasSoundAccess',
    _audioContext: 'context',
    _analyser: 'analyser',
    _detectStartTimeout: 'startTimer',
    _nowPlaying: 'song',
    _nowPlayingEnabled: 'asksForSong',
    _nowPlayingErrors: 'songFailures',
    _nowPlayingTimeout: 'songTimer',
  })
  moveMethods(StreamingWidget, {
    _event_show: 'onShow',
    _startStream: 'start',
    _stopStream: 'stop',
    _playerDidChangeState: 'stateChanged',
    _playerDidChangeNowPlaying: 'songChanged',
    _setIsPlaying: 'showPlaying',
  })
  addOlderNames(StreamingWidget, {
    _streamUrl: 'streamUrl',
    _isPlaying: 'isPlaying',
    _audioPlayer: 'player',
    _mainPanelCmp: 'content',
    _mediaPlayerCmp: 'controls',
    _visualiserCmp: 'visualiser',
    _nowPlayingCmp: 'songLine',
    _playPauseButton: 'playButton',
  })
}
