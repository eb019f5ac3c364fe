import { html, type TemplateResult } from 'lit-html'
import { state } from '../../core/state.ts'

export const theme = {
  /** The main title bar's title: the owner's, else the logo, else the name of the business. */
  getMainHeaderContent(): TemplateResult | string {
    const about = state.json_AboutInfo
    if (about?.about_header_title != null) return String(about.about_header_title)
    const logo = state.json_AppearanceInfo?.header_logo
    if (logo) return logoImage(logo)
    return about?.business_name ?? ''
  },
}

/** The app's logo, as the title of a title bar. */
export function logoImage(address: string): TemplateResult {
  const name = state.json_AboutInfo?.business_name ?? ''
  return html`<img src=${address} alt=${name} style="max-height: 40px; max-width: 100%" />`
}
