import { state } from '../core/state.ts'
import { Panel } from '../screen/index.ts'
import { dispatch } from './dispatch.ts'
import { childPanels, createPage, putAway, type PageConfig } from './page.ts'
import { titleBar } from './titleBar.ts'

/** The shared variables that keep the panel last opened for a tab type. */
type PanelVariable =
  | 'quiz_panel'
  | 'quizHistory_panel'
  | 'menu_panel'
  | 'cart_panel'
  | 'account_panel'
  | 'gallery_panel'
  | 'news_panel'
  | 'overlay_VideoDirectory'
  | 'overlay_FitnessTracker'
  | 'overlay_FoodDiary'
  | 'overlay_BlobFavorite'

interface ShowMoreOptions extends Pick<PageConfig, 'tab' | 'buttons'> {
  /** Keeps the panel in this shared variable. The one from an earlier opening is destroyed. */
  variable?: PanelVariable
  /** Keeps the panel in `widgets` by this id, else by that of its tab. The one from an earlier opening is destroyed. */
  widgetId?: string
  /** Makes the panel `overlay_View`, as all tabs but the menu and the account do. */
  isOverlay?: boolean
}

/**
 * Opens a tab type that is no `TabScreen` from a list. A description gets a title bar with a back button and scrolls
 * unless it says otherwise; a panel that is built already is shown as it is.
 */
export function showMore(content: Panel | PageConfig, options: ShowMoreOptions = {}): Panel {
  const {
    tab,
    buttons = titleBar.ownButtons(tab),
    variable,
    widgetId = tab?.tab_id,
    isOverlay = true,
  } = options
  if (variable && state[variable]) putAway(state[variable])
  const panel = content instanceof Panel ? content : createPage({ scroll: true, ...content, tab, buttons })
  if (variable) state[variable] = panel
  if (isOverlay) state.overlay_View = panel
  childPanels.showMorePanel(panel)
  if (widgetId) dispatch.recycleWidget(widgetId, { panel })
  return panel
}
