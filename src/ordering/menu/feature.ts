import type { TabType } from '../../core/feature.ts'
import { showMore } from '../../shell/showMore.ts'
import { menuScreen } from './menuScreen.ts'

export const menuTab: TabType = {
  bar: (tab) => menuScreen.createMenuPanel(tab.name, tab.label, tab),
  list: (tab) =>
    showMore(menuScreen.createMenuPanel(tab.name, tab.label, tab), {
      tab,
      variable: 'menu_panel',
      isOverlay: false,
    }),
}
