import { html } from 'lit-html'
import { phone } from '../bridge/phone.ts'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import type { Panel } from '../screen/index.ts'
import { contentHooks } from '../shell/contentActions.ts'
import { openPage, pauseVideos } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { stateView } from '../ui/stateView.ts'
import { createVideo } from './videoElement.ts'
import { isYoutubePage, youtube } from './youtube.ts'

interface VideoOptions {
  /** Any address: that of a film, or of its page on YouTube. */
  videoUrl?: string | false
  directUrl?: string | false
  youtubeId?: string | false
  /** The page that opens when YouTube gives no film. */
  youtubeUrl?: string | false
}

/** What the player on a page of the app is doing. */
const states = { INVALID: 0, READY: 1, PLAYING: 2, PAUSED: 3, ENDED: 4 }

/** Time in ms until the player goes on after the phone was turned back. */
const restoreDelay = 500

/** Plays videos: in the phone's own player, on a page of the app, or in the place that they have in the owner's content. */
export const video = {
  youtube,
  webPlayerStates: states,
  currentWebPlayerPanel: null as Panel | null,
  currentWebPlayerElement: null as HTMLVideoElement | null,
  currentWebPlayer_previousState: states.INVALID,

  show({ videoUrl = false, directUrl = false, youtubeId = false, youtubeUrl = false }: VideoOptions): void {
    if (videoUrl) {
      const id = video.youtube.idFromUrl(videoUrl)
      if (!id && isYoutubePage(videoUrl)) contentHooks.openChildBrowser(videoUrl)
      else video.show(id ? { youtubeId: id, youtubeUrl: videoUrl } : { directUrl: videoUrl })
    } else if (directUrl) {
      playFilm(directUrl)
    } else if (youtubeId) {
      void video.youtube.getVideoUrl(youtubeId, (film) => {
        const canStay = !platformInfo.isNative() && placeholders(youtubeId).some(isInSight)
        if (film && canStay) video.replaceYoutubeVideos({ videoId: youtubeId, autoplay: true })
        else if (film) playFilm(film)
        else if (youtubeUrl) contentHooks.openChildBrowser(youtubeUrl)
      })
    }
  },

  /** Plays an address as it stands. */
  showPlayer(url: string): void {
    const player = phone()?.plugins.videoPlayer
    if (player) {
      calls.stopRadio?.()
      player.show(url)
    } else video.showWebPlayer({ videoUrl: url })
  },

  /** Plays a film on a page of its own. One that plays in the content below makes way. */
  showWebPlayer({ videoUrl }: { videoUrl: string }): void {
    pauseVideos()
    const panel: Panel = openPage({
      title: 'Video',
      cls: 'videoWebPlayer',
      bodyStyle: '',
      bottomMargin: 0,
      scroll: false,
      back: button.createBackConfig({
        ui: 'confirm',
        preventBurgerButton: true,
        handler: () => panel.hide({ type: 'slide', direction: 'right' }),
      }),
    })
    const start = () => {
      const element = createVideo({ url: videoUrl, autoplay: true })
      element.addEventListener('error', () => panel.setContent(stateView('failed', { retry: start })))
      panel.setContent(html`${element}`)
      video.currentWebPlayerElement = element
    }
    video.currentWebPlayerPanel = panel
    start()
    panel.on('destroy', () => {
      if (video.currentWebPlayerPanel !== panel) return
      video.currentWebPlayerPanel = null
      video.currentWebPlayerElement = null
      video.currentWebPlayer_previousState = states.INVALID
    })
  },

  determineCurrentWebPlayerState(): number {
    const film = video.currentWebPlayerElement
    if (!film || film.readyState <= HTMLMediaElement.HAVE_CURRENT_DATA) return states.INVALID
    const { currentTime, duration, paused, ended } = film
    if (currentTime > 0 && !paused && !ended) return states.PLAYING
    if (currentTime === 0 || currentTime === duration) return ended ? states.ENDED : states.READY
    return states.PAUSED
  },

  pauseCurrentWebPlayer(): void {
    if (!video.currentWebPlayerPanel) return
    const state = video.determineCurrentWebPlayerState()
    video.currentWebPlayer_previousState = state
    if (state === states.PLAYING) video.currentWebPlayerElement?.pause()
  },

  restorePreviousWebPlayerState(): void {
    const film = video.currentWebPlayerElement
    const before = video.currentWebPlayer_previousState
    if (!film || before === video.determineCurrentWebPlayerState()) return
    if (before === states.PLAYING) setTimeout(() => void film.play().catch(console.warn), restoreDelay)
    if (before === states.PAUSED) setTimeout(() => film.pause(), restoreDelay)
  },

  /** Makes the element that plays a video of YouTube, or gives false when there is no film. */
  getYoutubeVideoTag(
    { videoId, autoplay = false }: { videoId: string; autoplay?: boolean },
    callback: (element: HTMLVideoElement | false) => void,
  ): void {
    const thumbnail = video.youtube.thumbnailOf(videoId)
    void video.youtube.getVideoUrl(videoId, (url) => {
      callback(url ? createVideo({ url, autoplay, thumbnail }) : false)
    })
  },

  /** Puts players in the place of the pictures that stand for YouTube's videos: of all, or of one. */
  replaceYoutubeVideos({ videoId, autoplay = false }: { videoId?: string; autoplay?: boolean } = {}): void {
    const waiting = placeholders(videoId)
    // One sound at a time, and none from a page that nobody sees.
    const first = autoplay && waiting.find(isInSight)
    for (const place of waiting) {
      const play = place.querySelector<HTMLElement>('.play-button')
      if (play) play.hidden = true
      const options = { videoId: place.getAttribute('data-ytid') ?? '', autoplay: place === first }
      video.getYoutubeVideoTag(options, (element) => {
        // The user may have gone back meanwhile.
        if (element && !isInSight(place)) element.autoplay = false
        if (element) fill(place, element)
        else if (play) play.hidden = false
      })
    }
  },

  /** The shell's video player reports here. */
  videoplayerCallBack(_command: unknown): void {},
}

function playFilm(url: string): void {
  if (platformInfo.isNative()) video.showPlayer(url)
  else video.showWebPlayer({ videoUrl: url })
}

/** The pictures on the page that stand for videos of YouTube, or for one of them. */
function placeholders(id?: string): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>('.youtubevideo[data-ytid]:not(.videoTag)')].filter(
    (place) => (id ? place.getAttribute('data-ytid') === id : place.getAttribute('data-ytid')),
  )
}

function isInSight(element: Element): boolean {
  return element.getClientRects().length > 0 && !element.closest('[inert]')
}

function fill(place: HTMLElement, element: HTMLVideoElement): void {
  // Taps on its controls are no taps on the placeholder.
  element.addEventListener('click', (event) => event.stopPropagation())
  for (const name of ['data-ytid', 'data-ytur', 'style']) place.removeAttribute(name)
  place.classList.add('videoTag')
  place.replaceChildren(element)
}
