import { state } from '../core/state.ts'
import { Panel, type PanelConfig } from '../screen/index.ts'
import { childPanels } from './childPanels.ts'
import { dispatch } from './dispatch.ts'
import { createChildPanel, type ChildPanelOptions } from './tabScreen.ts'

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

export interface ShowMoreOptions extends ChildPanelOptions {
  /** Keeps the panel. The one from an earlier opening is destroyed. */
  variable?: PanelVariable
  /** Registers the panel as this widget, which destroys the one opened before. */
  widgetId?: string
  /** The menu and the account don't become `overlay_View`. */
  isOverlay?: boolean
}

/**
 * Opens a tab type that is no `TabWidget` from a list. A description gets a title bar with a back button and scrolls
 * unless it says otherwise; a panel that is built already is shown as it is.
 */
export function showMore(content: Panel | PanelConfig, options: ShowMoreOptions = {}): Panel {
  const { variable, widgetId, isOverlay = true } = options
  if (variable && state[variable]) state[variable].destroy()
  const panel = content instanceof Panel ? content : createChildPanel({ scroll: true, ...content }, options)
  if (variable) state[variable] = panel
  if (isOverlay) state.overlay_View = panel
  childPanels.showMorePanel(panel)
  if (widgetId) dispatch.recycleWidget(widgetId, { panel })
  return panel
}
