import type { DirectoryListing } from '../../directory/types.ts'
import type { Panel } from '../../screen/panel.ts'
import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of the directory and its maps: variables, with their values before the start. */
export const directoryState = {
  /** The listing that was opened last. */
  location_directory_detail: undefined as DirectoryListing | undefined,
  json_DirectoryData: undefined as unknown,
  g_f_isInternalTemplate: undefined as unknown,
  directoryListIdHasOneItem: false as false | Record<string, string>,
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

/** What `directory/` does for code that can't import it: nothing so far. */
export interface DirectoryCalls {}
