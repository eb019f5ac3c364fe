import type { TabType } from '../../core/feature.ts'
import { state } from '../../core/state.ts'
import { Panel, Toolbar, type Component } from '../../screen/index.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { pageBackground } from '../../shell/page.ts'
import { showMore } from '../../shell/showMore.ts'
import { titleBar } from '../../shell/titleBar.ts'
import { directorySkin, type DirectorySkin } from '../skin.ts'
import { ListRoot } from './listRoot.ts'

/** The directory as plain lists: one for each category, down to the listings. */
export const listTab: TabType = {
  bar: (tab) => directoryLists.create(tab.name, tab.label, true, tab.tab_id),
  list: (tab) => directoryLists.create(tab.name, tab.label, false, tab.tab_id),
  buttons(_tab, card) {
    const action = card && roots.get(card)?.action
    return action && action.items.length > 0 ? [{ xtype: 'spacer' }, action] : undefined
  },
}

export const directoryLists = {
  /** The card of a list tab on the bar, or else its page, which is on show then. */
  create(_name: string, title: string, isMain: boolean, tabId: string): Panel {
    const skin = skinOf(tabId, title)
    return isMain ? createCard(title, tabId, skin) : openRoot(title, tabId, skin)
  },
}

/** What the cards on the bar show. */
const roots = new WeakMap<Component, ListRoot>()

function createCard(title: string, tabId: string, skin: DirectorySkin): Panel {
  const root = new ListRoot(tabId, skin, () => {
    if (state.mainApp?.activeItem === card) titleBar.setButtons(titleBar.buttonsFor(card, skin.tab))
  })
  const card = new Panel({ title, bodyStyle: pageBackground(skin.tab), items: [root.panel] })
  roots.set(card, root)
  return card.on('activate', () => root.comeOnShow())
}

function openRoot(title: string, tabId: string, skin: DirectorySkin): Panel {
  const root = new ListRoot(tabId, skin, (known) => {
    const [bar] = page.docked
    if (bar instanceof Toolbar) bar.setTitle(known)
  })
  const page = showMore(
    {
      // The tab switch knows it by this id.
      id: 'directory_list_panel',
      title,
      bodyStyle: pageBackground(skin.tab),
      items: [root.panel],
    },
    { tab: skin.tab, buttons: [{ xtype: 'spacer' }, root.action] },
  )
  root.comeOnShow()
  return page
}

function skinOf(tabId: string, title: string): DirectorySkin {
  const tabs = state.json_Tab_buf?.tabs
  const tab = dispatch.findTabById(tabs, tabId) ?? dispatch.findTab(tabs, 'directoryList', title)
  return {
    ...directorySkin(tab),
    hasBadges: false,
    notes: ['phone', 'range', 'price'],
    reportsCategories: true,
    awaitsPosition: true,
    noCategories: '',
    errorUid: 120,
  }
}
