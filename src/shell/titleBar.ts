import { readJson } from '../core/json.ts'
import { offers } from '../core/offers.ts'
import { registry } from '../core/registry.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { create, Toolbar, type Button, type Component, type Item } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { theme } from './appearance/theme.ts'
import { contentHooks } from './contentActions.ts'
import { dispatch } from './dispatch.ts'

/** What stands in the title bar of a tab without buttons of its own. */
let usual: Item[] = []

/** The title bar that all cards on the bar share. */
export const titleBar = {
  create(firstCard: Component | undefined): Toolbar {
    usual = [create({ xtype: 'spacer' }), create(button.createAboutConfig())]
    return new Toolbar({
      id: 'toolbar_id',
      cls: 'header_bar',
      dock: 'top',
      title: theme.getMainHeaderContent(),
      items: firstButtons(firstCard?.tabType),
    })
  },

  /** The feature that shows a tab type knows its buttons. */
  buttonsFor(card: Component, tab: Tab | undefined): Item[] {
    return registry.featureOf(card.tabType ?? '')?.titleBar?.(card, tab) ?? usual
  },

  /** Does nothing while the bar is hidden: the card on show has one of its own. */
  setButtons(items: Item[]): void {
    const bar = state.mainApp?.docked[0]
    if (bar instanceof Toolbar && bar.isVisible()) bar.setItems(items)
  },
}

/**
 * Until the first switch the bar has the buttons of one tab type that is somewhere on it; the first row that applies
 * wins. They show only while that tab does.
 */
function firstButtons(firstType: string | undefined): Item[] {
  const [spacer, about] = usual as [Item, Item]
  const hidden = (type: string) => firstType !== type
  if (state.direction_is_in_app_maintabs) {
    const directions = button.createHeaderConfig({
      text: 'Directions',
      cls: 'Direction',
      hidden: hidden('direction'),
      handler: showDirections,
    })
    return [directions, spacer, about]
  }
  if (state.fitnessTracker_is_in_app) {
    const start = button.createHeaderConfig({
      text: 'Start',
      cls: 'btn_StartFitnessTracker',
      hidden: hidden('mrw_training'),
      handler: () => offers.onStartFitnessTracker?.(),
    })
    const add = button.createHeaderIconConfig({
      iconCls: 'add',
      label: 'Add',
      cls: 'btn_AddFoodDiaryItem',
      hidden: hidden('mrw_fooddiary'),
      handler: () => offers.onAddFoodDiaryItem?.(),
    })
    return [spacer, start, add, about]
  }
  if (state.messageCentre_is_in_app) {
    const edit: Item = {
      xtype: 'button',
      text: 'Edit',
      cls: 'btn_clear_chart_history button',
      width: 50,
      handler: (self) => offers.editMessageCentreHistory?.(self),
    }
    return [edit, spacer, about]
  }
  return usual
}

/** The way from here to the place of the direction tab on show, whose id the button carries as its title. */
function showDirections({ el }: Button): void {
  const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, el.title) ?? state.currentTab
  const place = firstLocation(tab)
  if (!place) return
  const { lat = '', lon = '' } = state.currentPosForDirectory ?? {}
  const from = encodeURIComponent(`${lat},${lon}`)
  const to = encodeURIComponent(`${place.lat},${place.long}`)
  contentHooks.openChildBrowser(`https://${settings.mapServiceHost}/maps?saddr=${from}&daddr=${to}#bmb=1`)
}

function firstLocation(tab: Tab | undefined): { lat: unknown; long: unknown } | undefined {
  const blob = readJson(tab?.tab_blob) as { locations?: { lat: unknown; long: unknown }[] } | null
  return blob?.locations?.[0]
}
