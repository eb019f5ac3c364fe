import { whenIdle } from '../core/idle.ts'
import { initTasks } from '../core/initTasks.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel, type Item, type PanelConfig } from '../screen/index.ts'
import { dispatch } from './dispatch.ts'
import { childPanels, createPage, pageBackground } from './page.ts'
import { titleBar } from './titleBar.ts'

export interface TabScreenOptions {
  tab?: Tab | undefined
  /** The screen's id, where several of one type and title live side by side. */
  widgetID?: string | undefined
  /** Builds a card on the bar; otherwise a page. */
  isMainTab?: boolean | undefined
  isSideMenu?: boolean | undefined
  /** False builds a page without showing it. */
  show?: boolean | undefined
}

/**
 * The screen of one tab, as a card on the bar or as a page. `openTabScreen` builds and shows it:
 *
 *     class AboutWidget extends TabScreen {
 *       constructor(title: string, options: TabScreenOptions) {
 *         super('about', 'About', title, options)
 *       }
 *       override body() { return { items: [...] } }
 *     }
 *     createAboutWidgetTab: (title, options = {}) => openTabScreen(new about.AboutWidget(title, options), options)
 */
export abstract class TabScreen {
  title: string
  tab: Tab | undefined
  /** Other code finds the screen in `widgets` by this id: its title and a word, as in "MenuAbout". */
  widgetID: string
  /** The panel is there once `openTabScreen` has built it. */
  declare panel: Panel
  /** Title-bar items of the page, after its back button, when the tab type has none. */
  buttons: Item[] = []

  /** `type` is the tab's; `word` ends the id of the screen. */
  constructor(type: string, word: string, title: string, options: TabScreenOptions = {}) {
    this.title = title
    this.tab = options.tab ?? dispatch.findTab(state.json_TabInfo?.tabs, type, title)
    this.widgetID = options.widgetID ?? title + word
  }

  /** What fills the page. The tab's background lies behind it. */
  abstract body(): Item

  /** Additions to the description of the panel around it. */
  panelConfig(): PanelConfig {
    return {}
  }

  /** Runs once each time the screen comes on show, the first card at the start included. */
  onShow(): void {}

  /** Closes the page when the user goes back. Another tab hides it without this. */
  goBack(): void {
    this.panel.hide({ type: 'slide', direction: 'right' })
  }

  // The player calls the four by their older names, under which patches replace them.

  _mainPanel(): Item {
    return this.body()
  }

  _panelConfig(): PanelConfig {
    return this.panelConfig()
  }

  _event_show(): void {
    this.onShow()
  }

  _event_hide(): void {
    this.goBack()
  }
}

/** Builds a screen's panel, in place of one that was opened before, and shows it unless it is a card on the bar. */
export function openTabScreen(opened: TabScreen, options: TabScreenOptions = {}): Panel {
  const screen = dispatch.recycleWidget(opened.widgetID, opened)
  const extra = screen._panelConfig()
  const config: PanelConfig = {
    layout: 'fit',
    scroll: false,
    bodyStyle: pageBackground(screen.tab),
    ...extra,
    title: screen.title,
    cls: `page ${extra.cls ?? ''}`,
  }
  if (options.isMainTab) return createCard(screen, config)
  const { tab } = screen
  const page = createPage(
    {
      ...config,
      tab,
      buttons: titleBar.ownButtons(tab) ?? screen.buttons,
      items: [screen._mainPanel(), ...(extra.items ?? [])],
    },
    () => screen._event_hide(),
  )
  screen.panel = page.on('show', () => screen._event_show())
  if (options.show !== false) childPanels.showMorePanel(page)
  return page
}

/**
 * Builds the card of a screen. Most are not looked at in the first moment: each is filled when it comes onto the page, or
 * once the app stands and the phone has nothing else to do.
 */
function createCard(screen: TabScreen, config: PanelConfig): Panel {
  const card = (screen.panel = new Panel(config))
  let isFilled = false
  const fill = () => {
    if (isFilled || card.destroyed) return
    isFilled = true
    card.insert(0, screen._mainPanel())
  }
  initTasks.runAfter({ ref: 'fillCard', fn: () => whenIdle(fill) })
  // The first card comes on show without a switch to it, and so without *show*.
  return card.on('render', fill).on('activate', () => screen._event_show())
}
