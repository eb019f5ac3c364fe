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

/** The picture of a YouTube video. A tap plays it. */
export function videoPlaceholder({ id, address, picture }: YoutubeVideo): TemplateResult {
  const play = () =>
    calls.showVideo?.({ directUrl: false, youtubeId: id || false, youtubeUrl: address || false })
  return html`<div
    class="youtubevideo"
    role="button"
    tabindex="0"
    aria-label="Video"
    data-ytur=${address ?? ''}
    data-ytid=${id ?? ''}
    style="background-image: ${cssUrl(picture ?? '')}"
    @click=${play}
    @keydown=${({ key }: KeyboardEvent) => key === 'Enter' && play()}
  >
    <div class="play-button"></div>
  </div>`
}
