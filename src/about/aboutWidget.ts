import { html, nothing, type TemplateResult } from 'lit-html'
import { helpers } from '../services/helpers.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { simulatorWarning } from '../services/simulator.ts'
import { state } from '../core/state.ts'
import type { Item, PanelConfig } from '../screen/index.ts'
import { browser } from '../services/browser.ts'
import { dialled, phoneCalls } from '../services/phoneCalls.ts'
import { colours } from '../shell/appearance/colours.ts'
import { contentHooks } from '../shell/contentActions.ts'
import { TabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { button } from '../ui/button.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { localiseText } from '../ui/localiseText.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { about } from './about.ts'
import { business, days, type Business } from './business.ts'
import { mapLinks } from './mapLinks.ts'

interface DetailsOptions {
  /** HTML, like the next two. */
  title: string
  content: string
  iconText: string
  iconCls: string
  /** None makes a row that can't be tapped. */
  tap?: (() => void) | undefined
}

/** The estimates, for texts of the usual size, decide which ones fit beside the icon and the share button. */
const nameLetter = 11
const taglineLetter = 6.7
const besideTexts = 15 + 85 + 55 + 15

const title = localiseText.from('tab-about|title', { case: 'upper' })
const label = localiseText.from('tab-about|button', { case: 'title' })

/** The app's business card. */
export class AboutWidget extends TabScreen {
  isMainTab: boolean

  constructor(title: string, options: TabScreenOptions = {}) {
    super('about', 'About', title, options)
    this.isMainTab = options.isMainTab ?? false
    this.buttons = [{ xtype: 'spacer' }, button.createPreferencesConfig()]
  }

  override body(): PanelConfig {
    const info = business()
    const { about_background: ground = '' } = info
    const isColour = ground.startsWith('#')
    const hasMap = Boolean(ground) && !isColour
    const picture = ground || String(state.json_AppearanceInfo?.homepage_image ?? '')
    about.optShare = {
      shareTitle: info.app_share_title || info.business_name,
      shareMessage: info.app_share_message || `Download the ${info.business_name} App`,
    }
    return {
      title: this.title,
      cls: 'about_main_panel',
      layout: 'vbox',
      width: '100%',
      scroll: true,
      bodyStyle: isColour ? `background-color: ${ground}` : picture && `background-image: ${cssUrl(picture)}`,
      items: [
        ...(hasMap ? [mapArea()] : []),
        {
          cls: 'aboutDetailsWrapper x-light',
          style: `margin-top: ${hasMap ? 150 : 20}px; --accent: ${accent()}`,
          items: [header(info), ...this.rows(info)],
        },
      ],
    }
  }

  /** A row that is one large button. */
  detailRow({ title, content, iconCls, iconText, tap }: DetailsOptions): Item {
    const row = html`
      <span class="about_text"><b>${ownerHtml(title)}</b><br />${ownerHtml(content)}</span>
      <span class="about_action"><span class="fa ${iconCls}"></span>${ownerHtml(iconText)}</span>
    `
    const cls = 'aboutDetailsItemContainer about_row'
    return tap
      ? { xtype: 'button', ui: 'plain', cls, html: row, handler: tap }
      : { xtype: 'component', cls, content: row }
  }

  htmlRow({ html: content }: { html: string | TemplateResult }): Item {
    return {
      xtype: 'component',
      cls: 'aboutDetailsItemContainer',
      content: typeof content === 'string' ? ownerHtml(content) : content,
    }
  }

  override onShow(): void {
    if (this.isMainTab) return
    setTimeout(() => browser.close({ close_animation: 'slide_left', animation_speed: 400 }), 200)
  }

  override goBack(): void {
    if (browser.returnToBrowser !== false && browser.returnToBrowser !== 'false') {
      browser.returnToBrowser = false
      browser.open({ mode: '_inline', open_animation: 'slide_right', animation_speed: 400 })
    }
    super.goBack()
  }

  /** The rows of the card: one for each detail that the business has given. */
  private rows(info: Business): Item[] {
    const { address, phone_number: phone, website, about_email: email, description } = info
    const rows: Item[] = []
    const texts = longTexts(info)
    if (texts) rows.push(this.htmlRow({ html: texts }))

    if (address.some(Boolean)) {
      rows.push(
        this.detailRow({
          title: title('address'),
          content: address.map((line) => line && `${line}<br>`).join(''),
          iconText: label('directions'),
          iconCls: 'fa-map-signs',
          tap: () => open(mapLinks.directions()),
        }),
      )
    }
    if (phone) {
      rows.push(
        this.detailRow({
          title: title('phone number'),
          content: phone,
          iconText: label('call now'),
          iconCls: 'fa-phone',
          tap: platformInfo.isSimulator() ? undefined : () => phoneCalls.dial(dialled(phone)),
        }),
      )
    }
    if (website) {
      rows.push(
        this.detailRow({
          title: title('website'),
          content: website.replace(/^.*:\/\//, '').replace(/\/$/, ''),
          iconText: label('go online'),
          iconCls: 'fa-home',
          tap: () => open(/https?:\/\//.test(website) ? website : `http://${website}`),
        }),
      )
    }
    if (email) {
      rows.push(
        this.detailRow({
          title: title('email'),
          content: email,
          iconText: label('send email'),
          iconCls: 'fa-envelope-o',
          tap: () => helpers.mailToCheckIfSimBrowser({ email, origin: simulatorWarning.ABOUT }),
        }),
      )
    }
    if (description) {
      const text = ownerHtml(description)
      rows.push(this.htmlRow({ html: html`<b>${title('about us')}</b><br />${text}` }))
    }
    if (info.social_urls.length > 0) rows.push(this.htmlRow({ html: socialLinks(info) }))
    if (info.hasOpeningTimes) rows.push(this.htmlRow({ html: openingTimes() }))
    return rows
  }
}

/** The picture at the top leads to the place on the map. */
function mapArea(): Item {
  return {
    xtype: 'button',
    ui: 'plain',
    cls: 'about_map',
    label: title('address'),
    handler: () => open(mapLinks.search()),
  }
}

function header(info: Business): Item {
  const { about_image: image, app_icon: icon, business_name: name, business_tagline: tagline } = info
  const fits = fitting(info)
  // The icon may have changed under the same address.
  const address = icon && `${icon}?${Math.ceil(Math.random() * 100_000)}`
  return {
    xtype: 'component',
    cls: `aboutTopContainer ${image ? 'about_pictured' : ''}`,
    style: image ? `background-image: ${cssUrl(image)}` : undefined,
    content: html`
      ${address ? html`<img class="about_icon" src=${address} alt="" @error=${hide} />` : nothing}
      <div class="about_names">
        <div class="about_name">${fits.name ? name : ''}&nbsp;</div>
        <div class="about_tagline">${fits.tagline ? tagline : ''}&nbsp;</div>
      </div>
      <button
        type="button"
        class="about_share"
        aria-label=${localiseText.getText('tab-about|button|share', { case: 'title' })}
        @click=${() => about.aboutShare()}
      ></button>
    `,
  }
}

/** Without a connection there is no fresh icon. */
function hide({ currentTarget: icon }: Event): void {
  ;(icon as HTMLElement).style.visibility = 'hidden'
}

function fitting({ business_name: name, business_tagline: tagline }: Business) {
  const textSize = parseFloat(getComputedStyle(document.documentElement).fontSize) / 16 || 1
  const free = (window.innerWidth - besideTexts) / textSize
  const isNameFitting = free >= name.length * nameLetter
  return { name: isNameFitting, tagline: isNameFitting && free >= tagline.length * taglineLetter }
}

/** What was too long for the header. */
function longTexts(info: Business): TemplateResult | undefined {
  const { business_name: name, business_tagline: tagline } = info
  const fits = fitting(info)
  if (fits.name && fits.tagline) return undefined
  return html`
    ${fits.name ? nothing : html`<div class="aboutBusinessNameLong">${name}</div>`}
    ${tagline ? html`<div class="aboutBusinessTaglineLong">${tagline}</div>` : nothing}
  `
}

function socialLinks({ social_urls: links }: Business): TemplateResult {
  return html`<div class="about_social">
    ${links.map(
      ({ url, icon }) =>
        html`<button
          type="button"
          aria-label=${siteOf(url)}
          @click=${() => contentHooks.openChildBrowser(url)}
        >
          <img src=${icon} alt="" />
        </button>`,
    )}
  </div>`
}

/** The name of a web site, as people say it. */
function siteOf(url: string): string {
  return url.replace(/^.*?:\/\/(www\.)?/, '').replace(/\/.*/, '')
}

function openingTimes(): TemplateResult {
  return html`<b>${title('opening times')}</b>
    <table class="about_times">
      ${days.map(
        (day, index) =>
          html`<tr>
            <th scope="row">${localiseText.getText(day.toLowerCase(), { case: 'title' })}</th>
            <td>${ownerHtml(about.getOpeningHours(index))}</td>
          </tr>`,
      )}
    </table>`
}

/** The colour of the app's icons, where it can be read on the white card. */
function accent(): string {
  const colour = String(state.json_AppearanceInfo?.icon_bg ?? '')
  return colours.contrastColour(colour, 0.65, colour, '#333333')
}

function open(url: string): void {
  browser.open({ url, mode: '_external', origin: simulatorWarning.ABOUT })
}
