import { state, type AppearanceValues } from '../../core/state.ts'

const tabWidth = 64
const mostTabs = 7

/** What the rest of the player asks of the appearance: `app.appearance`. The style pass fills in the app's own values. */
export const appearance: AppearanceValues = {
  slideAnimationSpeed: 250,
  navigation_type: 'tabbar',

  /** How many tabs the bar can hold. */
  get_tab_limit(): number {
    if (appearance.navigation_type === 'side') return 0
    // Android may have reported no width at the start.
    state.app_width = window.innerWidth
    return Math.min(mostTabs, Math.floor(state.app_width / tabWidth))
  },

  allowed_styled_docked_items: ['index'],
  nav_side_width: 65,
}

/** The classes of alternate rows. */
export const rowClasses = {
  odd_classname: 'odd_row',
  even_classname: 'even_row',
}

/** The class of a row by its position; the first row is odd. */
export function rowClass(position: number): string {
  return position % 2 === 0 ? rowClasses.odd_classname : rowClasses.even_classname
}
