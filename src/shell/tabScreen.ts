import { whenIdle } from '../core/idle.ts'
import { initTasks } from '../core/initTasks.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel, type Item, type PanelConfig } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { childPanels } from './childPanels.ts'
import { dispatch } from './dispatch.ts'

export interface TabScreenOptions {
  tab?: Tab | undefined
  /** Where several widgets of one type and title live side by side. */
  widgetID?: string | undefined
  /** A card on the bar; otherwise a child panel. */
  isMainTab?: boolean | undefined
  isSideMenu?: boolean | undefined
  /** False builds a child panel without showing it. */
  show?: boolean | undefined
}

/**
 * The screen of one tab. A subclass gives the type, its word for widget ids, and `_mainPanel`; `openWidget` builds and
 * shows it:
 *
 *     class AboutWidget extends TabWidget {
 *       constructor(title: string, options: WidgetOptions) {
 *         super('about', 'About', title, options)
 *       }
 *       override _mainPanel() { return { items: [...] } }
 *     }
 *     createAboutWidgetTab: (title, options = {}) => openWidget(new about.AboutWidget(title, options), options)
 */
export abstract class TabScreen {
  title: string
  tab: Tab | undefined
  widgetID: string
  /** There once `openWidget` has built it. */
  declare panel: Panel
  /** Title-bar items, after the back button if there is one. */
  buttons: Item[] = []

  constructor(type: string, word: string, title: string, options: TabScreenOptions = {}) {
    this.title = title
    this.tab = options.tab ?? dispatch.findTab(state.json_TabInfo?.tabs, type, title)
    this.widgetID = options.widgetID ?? title + word
  }

  /** What fills the page. The tab's background lies behind it. */
  abstract _mainPanel(): Item

  /** Additions to the description of the panel around it. */
  _panelConfig(): PanelConfig {
    return {}
  }

  /** Each time the panel shows. A card that is first on the bar only gets *activate* at the start. */
  _event_show(): void {}

  /** The way out by the back button. */
  _event_hide(): void {
    this.panel.hide({ type: 'slide', direction: 'right' })
  }
}

/** Builds a widget's panel, in place of one that was opened before, and shows it unless it is a card on the bar. */
export function openTabScreen(widget: TabScreen, options: TabScreenOptions = {}): Panel {
  const own = dispatch.recycleWidget(widget.widgetID, widget)
  const extra = own._panelConfig()
  const config: PanelConfig = {
    layout: 'fit',
    scroll: false,
    bodyStyle: pageBackground(own.tab),
    ...extra,
    title: own.title,
    cls: `page ${extra.cls ?? ''}`,
    listeners: { show: () => own._event_show(), ...extra.listeners },
  }
  if (options.isMainTab) {
    const panel = (own.panel = new Panel(config))
    // Most cards are not looked at in the first moment. Each is filled when it comes onto the page, or once the app stands
    // and the phone has nothing else to do.
    let isFilled = false
    const fill = () => {
      if (isFilled || panel.destroyed) return
      isFilled = true
      panel.insert(0, own._mainPanel())
    }
    initTasks.runAfter({ ref: 'fillCard', fn: () => whenIdle(fill) })
    return panel.on('render', fill)
  }
  config.items = [own._mainPanel(), ...(extra.items ?? [])]
  own.panel = createChildPanel(config, {
    tab: own.tab,
    buttons: own.buttons,
    hide: () => own._event_hide(),
  })
  if (options.show !== false) childPanels.showMorePanel(own.panel)
  return own.panel
}

export interface ChildPanelOptions {
  /** May change the look of the back button. */
  tab?: Tab | undefined
  /** Title-bar items after the back button. */
  buttons?: Item[] | undefined
  /** Closes the panel in place of a plain hide. */
  hide?: (() => void) | undefined
}

/**
 * A full-screen panel above the current tab, which leaves the tab bar free. Its title bar has a back button, or the side
 * menu's burger. `childPanels.showMorePanel` shows it.
 */
export function createChildPanel(config: PanelConfig, options: ChildPanelOptions = {}): Panel {
  const back = button.createBackConfig({
    tab_json: options.tab,
    handler: () => childPanels.handleBackButtonTap(panel, options.hide),
  })
  const header: Item = {
    xtype: 'toolbar',
    dock: 'top',
    cls: 'header_bar',
    title: config.title,
    items: [back, ...(options.buttons ?? [])],
  }
  const panel: Panel = new Panel({
    fullscreen: true,
    bottomMargin: state.tabbar_margin_px,
    ...config,
    dockedItems: [header, ...(config.dockedItems ?? [])],
  })
  return panel
}

/** Inline style of a page: its tab's colour or picture, else the colour of all pages. */
export function pageBackground(tab: Tab | undefined, imageSize = '100% 100%'): string {
  const own = tab?.bg && tab.bg !== 'false' ? tab.bg : ''
  const isColour = own.startsWith('#')
  const colour = isColour ? own : (state.json_AppearanceInfo?.page_colour ?? '')
  const rules = colour ? [`background-color: ${colour} !important`] : []
  if (own && !isColour) {
    rules.push(`background-image: ${cssUrl(own)} !important`, `background-size: ${imageSize}`)
  }
  return rules.join('; ')
}
