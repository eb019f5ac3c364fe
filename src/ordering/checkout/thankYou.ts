import { html, nothing, type TemplateResult } from 'lit-html'
import { openPage } from '../../shell/page.ts'
import { hidePicture } from '../../ui/hidePicture.ts'
import { feedHtml } from '../../ui/ownerHtml.ts'

export const thankYou = {
  /** Shows what the server says of an order: a picture, and a text that may hold markup. */
  showThankPanel(icon: unknown, message: unknown): void {
    openPage({
      title: 'Thank you',
      cls: 'thank_panel',
      items: [
        {
          content: html`${typeof icon === 'string' && icon ? picture(icon) : nothing}
            <div class="cart_thank_message page_text">${feedHtml(String(message ?? ''))}</div>`,
        },
      ],
    })
  },
}

function picture(icon: string): TemplateResult {
  // Pages of the app are reached without the leading slash of the server.
  const address = /^https?:/.test(icon) ? icon.replace(/^http:/, 'https:') : icon.slice(1)
  return html`<div class="cart_thank_container">
    <img class="cart_sad_img" src=${address} alt="" @error=${hidePicture} />
  </div>`
}
