import type { Panel } from '../../screen/panel.ts'
import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of the directory and its maps: variables, with their values before the start. */
export const directoryState = {
  g_f_isInternalTemplate: undefined as unknown,
  directory_is_in_app: false,
  directoryHead_is_in_app: false,
  direction_is_in_app_maintabs: false,
  directoryReviewsEnabled: false,
  directory_cacheResults: true,
  global_directoryWidget_tab: [] as Panel[],
  global_directoryFavourite_tab: undefined as OpenPanel,
  global_directorySearch: undefined as OpenPanel,
  global_directoryListSearch: undefined as OpenPanel,
  global_directory_map: null as OpenPanel,
}
