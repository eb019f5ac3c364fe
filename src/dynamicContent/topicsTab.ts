import { html, type TemplateResult } from 'lit-html'
import { local } from '../core/local.ts'
import { request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import {
  Button,
  CheckField,
  Component,
  Form,
  List,
  Panel,
  Store,
  type Item,
  type PanelConfig,
} from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { tabStyles } from '../shell/appearance/tabStyles.ts'
import { dispatch } from '../shell/dispatch.ts'
import { createPage, pageBackground } from '../shell/page.ts'
import { showMore } from '../shell/showMore.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { listRow } from '../ui/listRow.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { openTopic, resultPages } from './results.ts'
import { isFixed, keyOf, payloadOf, repository, type Topic } from './topics.ts'

/** The tab that was built last. */
let lastTab: Tab | undefined

export const topicsTab = {
  /** Builds the card of a tab on the bar, or opens the tab over the current screen. */
  showDynamicContentPanel(
    title: string,
    isOnBar: boolean,
    tab = dispatch.findTab(state.json_TabInfo?.tabs, 'dynamicContent', title),
  ): Panel | undefined {
    if (!tab) return undefined
    lastTab = tab
    const screen = new TopicsScreen(tab)
    const { content, buttons } = screen
    const config: PanelConfig = { title, cls: 'page', scroll: false, layout: 'fit', items: [content] }
    if (!isOnBar) return showMore(config, { tab, buttons })
    const titleBar: Item = { xtype: 'toolbar', cls: 'header_bar', title, items: buttons }
    return new Panel({ ...config, dockedItems: [titleBar], listeners: { beforeshow: () => screen.start() } })
  },
}

/** The pages of these tabs each by itself, for patches. They belong to the tab that was built last. */
export const topicPages = {
  preferencesFacade: { getPagePreferences: () => pageWith((screen) => screen.showChoice()) },
  favouritesFacade: { getPageFavourites: () => pageWith((screen) => screen.showTopics()) },
  dynamicResultsFacade: resultPages,
}

function pageWith(show: (screen: TopicsScreen) => void): Panel | undefined {
  if (!lastTab) return undefined
  const screen = new TopicsScreen(lastTab)
  show(screen)
  const { content, buttons } = screen
  return createPage({
    tab: lastTab,
    title: lastTab.label,
    layout: 'fit',
    scroll: false,
    items: [content],
    buttons,
  })
}

/** A tab that shows either the topics that the user has chosen, or the list to choose them from. */
class TopicsScreen {
  readonly content: Panel
  readonly buttons: Item[]
  private readonly tab: Tab
  private readonly saveButton = headerButton('Save', () => this.save())
  private readonly changeButton = headerButton('Preferences', () => this.showChoice())
  private choice = new Form({})

  constructor(tab: Tab) {
    this.tab = tab
    this.buttons = [{ xtype: 'spacer' }, this.saveButton, this.changeButton]
    this.content = new Panel({ scroll: true, bodyStyle: pageBackground(tab) })
    this.start(repository.getAllfavouritesItems(keyOf(tab), tab))
  }

  /** Shows the topics, or asks for them as long as there are none. */
  start(topics = repository.getAllfavouritesItems(keyOf(this.tab))): void {
    if (topics.length > 0) this.showTopics(topics)
    else this.showChoice()
  }

  showTopics(topics: readonly Topic[] = repository.getAllfavouritesItems(keyOf(this.tab))): void {
    // The owner may have given them other names since.
    const names = new Map(topicsOf(this.tab).map(({ id, label }) => [id, label]))
    const list = new List<Topic>({
      cls: 'oddevenlist leads-on',
      store: new Store(
        topics.map((one) => ({ ...one, item_label: names.get(one.item_id) ?? one.item_label })),
      ),
      row: ({ item_label, item_icon }) => listRow({ title: item_label, icon: iconOf(item_icon) }),
      onTap: (topic) => void openTopic(this.tab, topic),
    })
    this.fill([this.textOf('favourites_header'), list, this.textOf('favourites_footer')])
    this.offer(isFixed(this.tab) ? undefined : this.changeButton)
  }

  showChoice(): void {
    const chosen = repository.getAllfavouritesItems(keyOf(this.tab)).map(({ item_id }) => item_id)
    const boxes = topicsOf(this.tab).map(({ id, label, icon }) => {
      const box = new CheckField({ name: id, label, value: chosen.includes(id) })
      box.el.prepend(new Component({ cls: 'topic_icon', content: iconOf(icon) }).el)
      return box
    })
    this.choice = new Form({ items: boxes })
    this.fill([
      this.textOf('preferences_header'),
      this.choice,
      this.textOf('preferences_footer', 'footer_blob'),
    ])
    this.offer(this.saveButton)
  }

  private save(): void {
    const values = this.choice.getValues()
    // Ids that are numbers come in their order, the others behind them in that of the list.
    const chosen = Object.keys(values).filter((id) => values[id])
    if (chosen.length === 0) {
      alerts.alert('Sorry', 'Initially, select items')
      return
    }
    const all = topicsOf(this.tab)
    const topics = chosen.map((item_id): Topic => {
      const { label = '', icon } = all.find(({ id }) => id === item_id) ?? {}
      return { item_id, item_label: label, item_icon: iconPath(icon) }
    })
    repository.saveFavouritesItem(keyOf(this.tab), topics)
    reportChoice(this.tab, chosen)
    this.showTopics(topics)
  }

  /** Shows one of the buttons in the title bar. */
  private offer(wanted: Button | undefined): void {
    for (const one of [this.saveButton, this.changeButton]) one.el.hidden = one !== wanted
  }

  private fill(items: Item[]): void {
    this.content.removeAll()
    for (const item of items) this.content.add(item)
    this.content.scrollToTop()
  }

  /** The owner's words above or below a list; the last ones count. */
  private textOf(type: string, member: 'header_blob' | 'footer_blob' = 'header_blob'): Item {
    const blob = payloadOf(this.tab).findLast((item) => item.type === type)?.[member]
    return { xtype: 'component', cls: 'topics_text', content: ownerHtml(blob) }
  }
}

function headerButton(text: string, handler: () => void): Button {
  return new Button(button.createHeaderConfig({ text, cls: 'topics_button', handler }))
}

function topicsOf(tab: Tab) {
  return payloadOf(tab)
    .filter(({ type }) => !type)
    .map(({ id, label = '', icon }) => ({ id: String(id), label, icon }))
}

function iconOf(icon: string | null | undefined): TemplateResult {
  return html`<span
    class="topic_mask bridge_tab_item_img"
    style=${icon ? tabStyles.mask_icon_css(icon) : 'opacity: 0'}
  ></span>`
}

/** The path as phones keep it. */
export function iconPath(icon: string | null | undefined): string | null {
  return icon ? icon.replace(/^(?=\/icons)/, '.') : null
}

/** Tells the owner what the user is interested in. Nothing on the phone depends on the answer. */
function reportChoice({ tab_id }: Tab, chosen: readonly string[]): void {
  void request(`${settings.serviceURL}sendPrefs.php`, {
    query: {
      appcode: settings.appcode,
      tab_id,
      // Services know missing values by this word.
      user_id: String(userSession.getUserId() || null),
      device_token: String(local.getItem('deviceToken')),
      items: chosen.map((id) => `${id},`).join(''),
    },
  })
}
