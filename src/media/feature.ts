import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import './media.css'
import { soundFile } from './soundFile.ts'
import { video } from './video.ts'

/** Videos and sound files, which content of every kind may hold. */
export const feature: Feature = {
  publish() {
    publishModule('native', { video })
    publish(soundFile, [], { AF_audio_media: 'current', AF_audio: 'open' })
  },
  calls: {
    openSoundFile: (options) => soundFile.open(options),
    showPlayer: (address) => video.showPlayer(address),
    showVideo: (options) => video.show(options),
    // Pages of the side menu come on the next turn.
    replaceYoutubeVideos: () => void setTimeout(() => video.replaceYoutubeVideos()),
    pauseCurrentWebPlayer: () => video.pauseCurrentWebPlayer(),
    restorePreviousWebPlayerState: () => video.restorePreviousWebPlayerState(),
  },
}
