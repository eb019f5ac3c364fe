import type { Panel } from '../../screen/panel.ts'
import type { Tab } from '../types.ts'
import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of home, about, preferences and the content tabs: variables, with their values before the start. */
export const contentState = {
  gallery_is_in_app: undefined as number | undefined,
  news_is_in_app: undefined as Record<string, string> | undefined,
  gallery_panel: undefined as OpenPanel,
  news_panel: undefined as OpenPanel,
  quiz_panel: undefined as OpenPanel,
  quizHistory_panel: undefined as OpenPanel,
  overlay_BlobFavorite: undefined as OpenPanel,
  blobFavorite_is_in_app: false,
  home_panel: undefined as OpenPanel,
  home_tab_initialised: false,
}

/** What `content/` does for code that can't import it. */
export interface ContentCalls {
  /** Lays the bars over the home tab's content again, when the app's look wants that. */
  setupTabbarAndHeaderBars(): void
  /** Takes the bars back beside the content, for any other screen. */
  resetTabbarAndHeaderBars(): void
  /** Takes back the title bar alone. */
  resetHeaderbarStyle(): void
  /** Opens the about tab. */
  onAbout(): void
  /** Sets the preferences up, once the frame stands. */
  startUserPreferences(): void
  /** Opens the preferences as a child panel. */
  onPreferences(): void
  createPreferences(title: string, options?: { isMainTab?: boolean; tab?: Tab }): Panel
  /** Offers to call, write to or visit the business; false hides an entry. */
  launchContactPopup(phone?: string | false, email?: string | false, website?: string | false): void
  /** Rewrites the links of content that only the player can follow. */
  prepareHtml(html: string): string
  bindVideos(): void
  /** Ends what an audio button plays. */
  stopContentAudio(): void
}
