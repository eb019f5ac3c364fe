import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of radio, video and social feeds: variables, with their values before the start. */
export const mediaState = {
  audio_streamer_is_in_app_maintabs: false,
  audio_streamer_is_first_tab: false,
  audio_streamer_first_tab_id: false as string | false,
  videodirectory_is_in_app: false,
  facebook_is_in_app: [] as string[],
  tweeter_is_in_app: [] as string[],
  overlay_VideoPlayer: undefined as OpenPanel,
  overlay_VideoDirectory: undefined as OpenPanel,
}

/** What `media/` does for code that can't import it. */
export interface MediaCalls {
  /** Shows a small player for a sound file, over the phone's own media player. */
  openSoundFile(options: { url: string }): void
  /** Plays a video or sound by its own address. */
  showPlayer(address: string): void
  /** Plays a video by its own address, by its id, or else opens its page. */
  showVideo(video: { directUrl: string | false; youtubeId: string | false; youtubeUrl: string | false }): void
  /** Puts videos in the place of their placeholders. */
  replaceYoutubeVideos(): void
  pauseCurrentWebPlayer(): void
  restorePreviousWebPlayerState(): void
  /** Something else is to be heard. */
  stopRadio(): void
}
