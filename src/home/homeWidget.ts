import { html, nothing, type TemplateResult } from 'lit-html'
import { whenIdle } from '../core/idle.ts'
import { initTasks } from '../core/initTasks.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Carousel } from '../screen/carousel.ts'
import type { Item, PanelConfig } from '../screen/index.ts'
import { contentActions } from '../shell/contentActions.ts'
import { dispatch } from '../shell/dispatch.ts'
import { TabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { localiseText } from '../ui/localiseText.ts'
import type { ModalActionSheet, SheetItem } from '../ui/modalActionSheet.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { bars, isTransparent, takeBarsBack } from './bars.ts'
import {
  completeCarousel,
  newsOf,
  type HomeCarouselData,
  type HomeCarouselItem,
  type HomeContent,
  type HomeNewsTickerData,
  type HomeNewsTickerRecord,
} from './homeContent.ts'
import { turnPages } from './pageTurner.ts'

export interface HomeOptions extends TabScreenOptions {
  tabData?: Tab | undefined
}

const tickerInterval = 5000
const TRACKING_SEEN = 'ios_tracking_alert_seen'

/** Tiles that the owner has designed, above pictures that turn by themselves, and the news along the foot. */
export class HomeWidget extends TabScreen {
  isMainTab: boolean
  homeContent: HomeContent
  carouselData: Partial<HomeCarouselData> | null
  newsData: HomeNewsTickerData | null
  /** The open list of news. */
  newsSheet: ModalActionSheet | null = null

  constructor(title: string, options: HomeOptions = {}) {
    super('index', 'homeWidget', title, { ...options, tab: options.tabData })
    this.isMainTab = options.isMainTab ?? false
    this.homeContent = this.homeTab?.tab_blob_data ?? {}
    this.carouselData = this.homeContent.homeCarousel ?? null
    this.newsData = this.homeContent.newsTicker ?? null
    if (this.isMainTab) this.askForTracking()
    state.home_tab_initialised = true
  }

  get homeTab(): (Tab & { tab_blob_data?: HomeContent | null }) | undefined {
    return this.tab
  }

  /** The tab's background lies behind the bars: it belongs to the panel, not to its body. */
  override panelConfig(): PanelConfig {
    return {
      cls: 'home_panel home_background',
      iconCls: 'homeWidget',
      bodyStyle: undefined,
      listeners: { hide: () => takeBarsBack() },
    }
  }

  override body(): PanelConfig {
    const blob = this.homeTab?.tab_blob
    const carousel = completeCarousel(this.carouselData, this.homeTab)
    const ticker = this.newsData && this.newsTicker(this.newsData)
    const isBarClear = this.isMainTab && isTransparent('tabbar_style')
    // Nothing but the background may lie under a transparent tab bar.
    const space: Item = {
      xtype: 'component',
      dock: 'bottom',
      cls: 'vl-docked-reset',
      height: state.tabbar_margin,
    }
    return {
      layout: 'fit',
      scroll: false,
      cls: 'homewidget_mainpanel',
      content: blob ? this.tiles(String(blob)) : undefined,
      items: carousel.carouselItems.length > 0 ? [this.pictures(carousel)] : [],
      dockedItems: [...(ticker ? [ticker] : []), ...(isBarClear ? [space] : [])],
    }
  }

  pictures(data: HomeCarouselData & { carouselItems: HomeCarouselItem[] }): Carousel {
    const { carouselItems: items, backgroundAlign, backgroundFullWidth, pageTurnIntervalMs } = data
    const cls = `home-carousel-img-container align_${backgroundAlign} ${backgroundFullWidth === true ? 'full_width' : ''}`
    const carousel = new Carousel({
      cls: 'home-carousel',
      label: this.title,
      ui: 'light',
      indicator: false,
      width: '100%',
      height: '64%',
      items: items.map(({ backgroundImage, homeButtonAction }, position) => ({
        xtype: 'component',
        cls: `card card${position}`,
        content: html`<div class=${cls}>
          <img src=${backgroundImage} alt=${tabNameOf(homeButtonAction)} />
        </div>`,
      })),
    })
    carousel.on('tap', (_carousel: Carousel, _page: unknown, position: number) => {
      const item = items[position]
      if (item) this.pictureTapped(item)
    })
    const interval = Number(pageTurnIntervalMs)
    if (interval) turnPages(carousel, interval, data.pageTurnLoop)
    return carousel
  }

  newsTicker(data: HomeNewsTickerData): Carousel | null {
    const news = newsOf(data)
    if (news.length === 0) return null
    // Fetched before anybody asks, so that the news can be read when the connection has gone.
    const fetchSheet = () => void loadSheet().catch(() => {})
    initTasks.runAfter({ ref: 'newsSheet', fn: () => whenIdle(fetchSheet) })
    const ticker = new Carousel({
      dock: 'bottom',
      cls: 'home_news_ticker vl-tab-lower-panel content_footer_bar',
      label: newsTitle(),
      indicator: false,
      width: '100%',
      // Two lines of text, however large it is.
      height: 'calc(2.5 * min(1rem, 5vw) + 18px)',
      items: news.map(({ headline }) => ({
        xtype: 'component',
        cls: 'nt_carousel_item',
        content: html`<span>${headline}</span>`,
      })),
    })
    ticker.on('tap', (_ticker: Carousel, _page: unknown, position: number) => this.newsTapped(position))
    turnPages(ticker, tickerInterval, 'reset')
    return ticker
  }

  pictureTapped({ homeButtonAction }: HomeCarouselItem): void {
    if (homeButtonAction) contentActions.do(homeButtonAction)
  }

  /** Opens the list of all news, with the one on screen marked. */
  async newsTapped(position: number): Promise<void> {
    if (this.newsSheet) return
    const screen = await fetchScreen(loadSheet())
    if (!screen) return
    const { ModalActionSheet } = screen
    const sheet = new ModalActionSheet({
      cls: 'homewidget_news_ticker_mas',
      title: html`${newsTitle()}`,
      data: newsOf(this.newsData).map((record, index) => ({
        record,
        html: newsEntry(record, index === position),
      })),
      buttons: [{ ref: 'cancel', title: html`${text('modal-action-sheet|button|close')}` }],
      showCancelButton: false,
      width: ModalActionSheet.COMFORTABLE_MAX,
      callback: (item, { type }) => type === 'buttonPress' || this.newsChosen(item as SheetItem),
    })
    sheet.panel?.on('hide', () => (this.newsSheet = null))
    this.newsSheet = sheet
  }

  /** False: the list stays open. */
  newsChosen(item: SheetItem): false {
    const { content_action } = item.record as HomeNewsTickerRecord
    if (content_action) contentActions.do(content_action)
    return false
  }

  backgroundStyle(): Record<string, string> {
    const { bg, bg_size } = this.homeTab ?? ({} as Partial<Tab>)
    const style: Record<string, string> = {}
    if (bg_size === 'fixed' || bg_size === 'fixed_bottom') style['background-size'] = '100% auto'
    if (bg_size === 'content') style['background-size'] = 'cover'
    if (bg_size === 'fixed_bottom' || bg_size === 'content') style['background-position'] = 'center bottom'
    if (!bg || bg === 'false') return style
    const isColour = bg.startsWith('#')
    if (isColour) style['background-color'] = bg
    // Without a picture of its own, the start-up picture of the app would show.
    style['background-image'] = isColour ? 'none' : cssUrl(bg)
    return style
  }

  /** The phone's maker wants people to be asked. The answer changes nothing in the app. */
  askForTracking(): void {
    const isWanted = platformInfo.isNative(platformInfo.IOS) && this.homeTab?.ios_tracking_alert
    if (!isWanted || local.getItem(TRACKING_SEEN) !== null) return
    const name = String(state.json_AboutInfo?.app_icon_name ?? '')
    loadSheet().then(
      ({ ModalActionSheet }) =>
        new ModalActionSheet({
          title: html`Allow "${name}" to track your activity accross other companies' apps and websites?`,
          items: [
            {
              xtype: 'component',
              cls: 'mas_content',
              content:
                'We track analytics data from app usage to enhance the app features and performance but we will never share that data.',
            },
          ],
          buttons: [
            { ref: 'decline', title: html`${text('alert|button|ask app not to track')}` },
            { ref: 'allow', title: html`${text('alert|button|allow')}` },
          ],
          showCancelButton: false,
          callback: () => local.keep(TRACKING_SEEN, '1'),
        }),
      // The question comes again at the next start.
      () => {},
    )
  }

  override onShow(): void {
    for (const [name, value] of Object.entries(this.backgroundStyle())) {
      // Pages are transparent in every app.
      this.panel.el.style.setProperty(name, value, 'important')
    }
    bars.setupTabbarAndHeaderBars()
  }

  private tiles(blob: string): TemplateResult {
    // The app's look gives them a height that takes no account of the news.
    const top = this.isMainTab && isTransparent('headerbar_style') ? state.headerbar_margin : 0
    return html`<div class="home_tile_container" style="max-height: calc(100% - ${top}px)">
      ${ownerHtml(blob)}
    </div>`
  }
}

function newsEntry({ headline, content_text, content_action }: HomeNewsTickerRecord, isOnScreen: boolean) {
  const cls = `nt_item_container ${content_action ? 'has_action' : ''} ${isOnScreen ? 'highlighted' : ''}`
  return html`<div class=${cls}>
    <div class="nt_headline">${headline}</div>
    ${content_text ? html`<div class="nt_content">${content_text}</div>` : nothing}
  </div>`
}

/** The name of the tab that a picture leads to, for who can't see it. */
function tabNameOf(action: HomeCarouselItem['homeButtonAction']): string {
  return dispatch.findTabById(state.json_Tab_buf?.tabs, action?.tab_id)?.label ?? ''
}

function newsTitle(): string {
  return text('tab-home-newsticker|title|news')
}

function text(key: string): string {
  return localiseText.getText(key, { case: 'title' })
}

/** Only apps with news, or with something to ask, need its code. */
function loadSheet() {
  return import('../ui/modalActionSheet.ts')
}
