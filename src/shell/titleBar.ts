import { registry } from '../core/registry.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { create, Toolbar, type Component, type Item } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { theme } from './appearance/theme.ts'

/** What stands in the title bar of a tab without buttons of its own. */
let usual: Item[] = []

/** The title bar that all cards on the bar share. */
export const titleBar = {
  create(firstCard: Component | undefined, firstTab: Tab | undefined): Toolbar {
    usual = [create({ xtype: 'spacer' }), create(button.createAboutConfig())]
    return new Toolbar({
      id: 'toolbar_id',
      cls: 'header_bar',
      dock: 'top',
      title: theme.getMainHeaderContent(),
      items: firstCard ? titleBar.buttonsFor(firstCard, firstTab) : usual,
    })
  },

  buttonsFor(card: Component, tab: Tab | undefined): Item[] {
    return titleBar.ownButtons(tab, card) ?? usual
  },

  /** What the feature that shows a tab type puts into the title bar of its card, or of its page. */
  ownButtons(tab: Tab | undefined, card?: Component): Item[] | undefined {
    const type = card ? card.tabType : tab?.name
    return registry.ask(() => registry.tabTypeOf(type ?? '')?.buttons?.(tab, card))
  },

  /** Replaces the buttons, unless the bar is hidden: then the card on show has a bar of its own. */
  setButtons(items: Item[]): void {
    const bar = state.mainApp?.docked[0]
    if (bar instanceof Toolbar && bar.isVisible()) bar.setItems(items)
  },
}
