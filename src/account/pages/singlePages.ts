import type { Tab } from '../../core/types.ts'
import type { Panel } from '../../screen/index.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { childPanels, createPage } from '../../shell/page.ts'
import { accountDetails } from './detailsForm.ts'
import { historyPage } from './history.ts'
import { loyaltyPage } from './loyalty.ts'

interface PageOptions {
  tab?: Tab | undefined
  /** Without a title bar, as a part of another screen. */
  isMainTab?: boolean
  show?: boolean
}

/** The pages of the account tab each by itself, for patches. */
export const singlePages = {
  createUserDetailPanel: (title: string, options: PageOptions = {}) =>
    open(title, new accountDetails.UserDetailWidget(options.tab).panel, options),

  createUserLoyaltyPanel: (title: string, options: PageOptions = {}) => open(title, loyaltyPage(), options),

  createActionsWidgetTab: (title: string, options: PageOptions = {}) =>
    open(title, historyPage(options.tab), options),
}

function open(title: string, content: Panel, { tab, isMainTab, show }: PageOptions): Panel {
  if (isMainTab) return content
  const page = createPage({ title, tab, layout: 'fit', scroll: false, items: [content] })
  dispatch.recycleWidget(`${title}widgetType`, { panel: page })
  if (show) childPanels.showMorePanel(page)
  return page
}
