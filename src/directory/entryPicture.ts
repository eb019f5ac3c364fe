import { html, type TemplateResult } from 'lit-html'
import type { SentText } from '../core/tools/string.ts'
import { tabStyles } from '../shell/appearance/tabStyles.ts'
import { clearPicture } from '../ui/hidePicture.ts'

/** The picture of an entry. One of the builder's icons, or else the given one, is a shape in the colour of the texts. */
export function entryPicture(picture: SentText, otherIcon?: string): TemplateResult {
  if (String(picture ?? '').startsWith('http')) {
    return html`<img class="entry_picture" src=${picture} alt="" @error=${clearPicture} />`
  }
  const icon = String(picture || otherIcon || '')
  const style = icon ? tabStyles.mask_icon_css(icon) : 'visibility: hidden'
  return html`<i class="entry_picture entry_icon" style=${style}></i>`
}
