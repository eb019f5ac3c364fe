import { html, type TemplateResult } from 'lit-html'
import { state } from '../../core/state.ts'

export const theme = {
  /** The main title bar's title: the owner's, else the logo, else the name of the business. */
  getMainHeaderContent(): TemplateResult | string {
    const about = state.json_AboutInfo
    if (about?.about_header_title != null) return String(about.about_header_title)
    const logo = state.json_AppearanceInfo?.header_logo
    if (logo) {
      return html`<img
        src=${logo}
        alt=${about?.business_name ?? ''}
        style="max-height:40px; max-width:100%;"
      />`
    }
    return about?.business_name ?? ''
  },
}
