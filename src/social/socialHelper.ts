import { englishMonths } from '../core/tools/englishMonths.ts'
import { html, nothing, type TemplateResult } from 'lit-html'
import type { Panel } from '../screen/index.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { stateView } from '../ui/stateView.ts'

/** What stands at the top of a tab: whose posts these are. */
export interface MastheadData {
  tab_id: string
  /** The profile is known. */
  has_data: boolean
  outer_cls?: string
  header_cls?: string
  banner_url?: string | null
  avatar_url?: string
  name?: string
  /** The line below the name. */
  screen_name?: string
  statistics?: MastheadStatistic[]
  follow_button_id?: string
  /** What a screen reader calls the button. */
  follow_button_label?: string
  follow_button_onclick?: () => void
}

interface MastheadStatistic {
  value_cls: string
  value_id?: string
  value: unknown
  label: string
}

/** The panel of a tab: the masthead and the posts. */
type SocialPanel = Panel & { showMasthead(): void; showFetched(): void }

/** The two requests of a tab. */
export type FeedPart = 'info' | 'feed'

const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

/** What the tabs of all social networks have in common. */
export const socialFeeds = {
  months: englishMonths,

  /** The tabs that wait for an answer, by id; once for each time that they were loaded. */
  loading: { loading: [] as string[], info: [] as string[], feed: [] as string[] },

  /** The panel that each tab was shown in last. */
  panel: {} as Record<string, SocialPanel | undefined>,

  /** How long ago something was posted; from a week on, the date. */
  miniStamp(stamp: string | Date, withTime?: boolean): string {
    const date = new Date(stamp)
    const age = Date.now() - date.getTime()
    if (Number.isNaN(age)) return ''
    if (age < 2 * minute) return 'Just now'
    if (age < hour) return `${Math.floor(age / minute)} mins`
    if (age < day) return `${Math.floor(age / hour)}h`
    if (age < 7 * day) return `${Math.floor(age / day)}d`
    const year = date.getFullYear()
    const words = [twoDigits(date.getDate()), socialFeeds.months[date.getMonth()]]
    if (year !== new Date().getFullYear()) words.push(twoDigits(year % 100))
    if (withTime === true) words.push('at', `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`)
    return words.join(' ')
  },

  startLoading(tabId: string): void {
    for (const list of Object.values(socialFeeds.loading)) list.push(tabId)
  },

  stopLoading(tabId: string, type: FeedPart): void {
    const { loading } = socialFeeds
    removeOne(loading[type], tabId)
    if (!loading[type === 'info' ? 'feed' : 'info'].includes(tabId)) removeOne(loading.loading, tabId)
  },

  isLoading(tabId: string): boolean {
    return socialFeeds.loading.loading.includes(tabId)
  },

  setPanel(tabId: string, panel: SocialPanel): SocialPanel {
    return (socialFeeds.panel[tabId] = panel)
  },

  getCachedPanel(tabId: string): SocialPanel | null {
    return socialFeeds.panel[tabId] ?? null
  },

  /** Shows in the tabs that are built what has become known of them. */
  updateSocialPanels(tabIds: readonly string[]): void {
    for (const id of tabIds) socialFeeds.getCachedPanel(id)?.showMasthead()
  },

  /** The whole masthead. `retry` asks for the profile again. */
  masthead(info: MastheadData, retry: () => void): TemplateResult {
    const banner = info.has_data && info.banner_url
    return html`<div class="social_masthead ${info.outer_cls ?? ''} ${banner ? 'with_banner' : ''}">
      ${banner ? html`<div class="banner" style="background-image: ${cssUrl(banner)}"></div>` : nothing}
      ${socialFeeds.mastheadContent(info, retry)}
    </div>`
  },

  mastheadContent(info: MastheadData, retry: () => void): TemplateResult {
    if (!info.has_data) return withoutData(socialFeeds.isLoading(info.tab_id), retry)
    return html`<div class="header ${info.header_cls ?? ''}">
      <div class="ident">
        ${avatar(info.avatar_url)}
        <div class="name">${info.name}</div>
        <div class="subtitle">${info.screen_name}</div>
      </div>
      <div class="footer">
        <div class="statistics">${socialFeeds.statistics(info.statistics ?? [])}</div>
        <div class="follow_button">${socialFeeds.followButton(info)}</div>
      </div>
    </div>`
  },

  statistics(statistics: readonly MastheadStatistic[]): TemplateResult {
    return html`${statistics.map((one) => socialFeeds.statistic(one))}`
  },

  statistic({ value_cls, value_id, value, label }: MastheadStatistic): TemplateResult {
    return html`<div class="statistic">
      <div id=${value_id ?? nothing} class="value ${value_cls}">${value || 0}</div>
      <div class="label">${label}</div>
    </div>`
  },

  followButton(info: MastheadData): TemplateResult {
    return html`<button
      type="button"
      id=${info.follow_button_id ?? nothing}
      aria-label=${info.follow_button_label ?? nothing}
      @click=${info.follow_button_onclick}
    ></button>`
  },
}

/** The picture of an account. The style shows a plain one below it, for pictures that can't be had. */
export function avatar(address: string | undefined): TemplateResult {
  return html`<div class="avatar" style=${address ? `--picture: ${cssUrl(address)}` : nothing}></div>`
}

function withoutData(isLoading: boolean, retry: () => void): TemplateResult {
  if (isLoading) return html`<div class="loading">${stateView('loading', { text: 'Loading...' })}</div>`
  const text = html`<p><b>Sorry, this feed is not available</b></p>
    <p>Please try again later</p>`
  return html`<div class="nodata">${stateView('failed', { text, retry })}</div>`
}

function removeOne(list: string[], tabId: string): void {
  const position = list.indexOf(tabId)
  if (position >= 0) list.splice(position, 1)
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
