import { html, type TemplateResult } from 'lit-html'
import { calls } from '../core/calls.ts'
import { cssUrl } from './cssUrl.ts'

/** As services send it: each of these may be missing. */
interface YoutubeVideo {
  id: string | null | undefined
  /** Its page. */
  address: string | null | undefined
  /** The address of a picture of it. */
  picture: string | null | undefined
}

/** The picture of a YouTube video. A tap plays it, and only once when content pages bind it, too. */
export function videoPlaceholder({ id, address, picture }: YoutubeVideo): TemplateResult {
  return html`<div
    class="youtubevideo"
    role="button"
    tabindex="0"
    aria-label="Video"
    data-ytur=${address ?? ''}
    data-ytid=${id ?? ''}
    style="background-image: ${cssUrl(picture ?? '')}"
    .onclick=${playTapped}
    @keydown=${(event: KeyboardEvent) => event.key === 'Enter' && playTapped(event)}
  >
    <div class="play-button"></div>
  </div>`
}

/** Plays the video of a tapped placeholder; none once the film has taken its place. */
export function playTapped({ currentTarget }: Event): void {
  const read = (name: string) => (currentTarget as Element).getAttribute(name) || false
  calls.showVideo?.({
    directUrl: read('data-viur'),
    youtubeId: read('data-ytid'),
    youtubeUrl: read('data-ytur'),
  })
}
