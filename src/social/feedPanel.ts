import type { TemplateResult } from 'lit-html'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Component, Panel, type PanelConfig } from '../screen/index.ts'
import { dispatch } from '../shell/dispatch.ts'
import { LoadedList } from '../ui/loadedList.ts'
import { socialFeeds, type MastheadData } from './socialHelper.ts'

/** What the tabs of one network differ in. */
export interface Network<Post extends object> {
  /** Classes of the list, and of the panel around it. */
  cls: string
  panelCls?: string
  masthead(tab: Tab): MastheadData
  /** Fetches profile and posts anew. False when the posts could not be had. */
  fetch(tab: Tab): Promise<boolean>
  /** The posts that are there; undefined when there are none to show. */
  posts(tab: Tab): Post[] | undefined
  row(post: Post): TemplateResult
  /** For a network that sends its posts in pages. */
  hasNextPage?(tab: Tab): boolean
  /** The posts after the first `from` ones. */
  fetchNextPage?(tab: Tab, from: number): Promise<Post[] | undefined>
}

/** The last fetch of each tab. The start of the app sends the first, and a panel waits for what is still on its way. */
const fetches = new Map<string, Promise<boolean>>()

function fetchFeed<Post extends object>(network: Network<Post>, tab: Tab): Promise<boolean> {
  const fetched = network.fetch(tab)
  fetches.set(tab.tab_id, fetched)
  return fetched
}

/** Fetches profile and posts when a tab list has come. Posts that are on show already give way to the new ones. */
export async function fetchInBackground<Post extends object>(
  network: Network<Post>,
  tab: Tab,
): Promise<void> {
  if (await fetchFeed(network, tab)) socialFeeds.getCachedPanel(tab.tab_id)?.showFetched()
}

/** The description of a tab. */
export function feedTab<Post extends object>(
  network: Network<Post>,
  title: string,
  tabId: string,
): PanelConfig {
  const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, tabId, title)
  if (!tab) return { title }
  const panel = new FeedPanel(network, tab)
  socialFeeds.setPanel(tab.tab_id, panel)
  return { title, layout: 'fit', scroll: false, items: [panel] }
}

interface Look {
  /** Nobody has asked for these posts yet: what the start has fetched will do. */
  isFirst: boolean
}

/** Whose posts these are, and below it the posts. Without a profile the masthead fills the tab and says why. */
class FeedPanel<Post extends object> extends Panel {
  private readonly network: Network<Post>
  private readonly tab: Tab
  private readonly masthead: Component
  private readonly list: LoadedList<Post>
  private readonly look: Look

  constructor(network: Network<Post>, tab: Tab) {
    const look = { isFirst: true }
    const masthead = new Component({ cls: 'social_mast' })
    const list = new LoadedList<Post>({
      isPublic: true,
      cls: `social_posts_list ${network.cls}`,
      isReadOnly: true,
      isEndless: network.hasNextPage !== undefined,
      load: postsOf(network, tab, look),
      hasMore: () => network.hasNextPage?.(tab) ?? false,
      row: (post) => network.row(post),
    })
    super({
      cls: `social_feed ${network.panelCls ?? ''}`,
      scroll: true,
      dockedItems: [masthead],
      items: [list],
    })
    this.network = network
    this.tab = tab
    this.masthead = masthead
    this.list = list
    this.look = look
    this.showMasthead()
  }

  /** Shows what is known of the profile now. */
  showMasthead(): void {
    const info = this.network.masthead(this.tab)
    const retry = () => {
      this.look.isFirst = false
      void this.list.load()
    }
    this.masthead.setContent(socialFeeds.masthead(info, retry))
    this.el.classList.toggle('without_profile', !info.has_data)
    this.list.setHidden(!info.has_data)
  }

  /** Shows the posts that have been fetched last. */
  showFetched(): void {
    if (this.look.isFirst) return
    this.look.isFirst = true
    void this.list.load()
  }
}

/** What the list of a tab loads: at its first look what is there or on its way, then everything anew. */
function postsOf<Post extends object>(network: Network<Post>, tab: Tab, look: Look) {
  return async (from: number): Promise<Post[] | undefined> => {
    if (from > 0) return network.fetchNextPage?.(tab, from)
    const { isFirst } = look
    const known = isFirst ? fetches.get(tab.tab_id) : undefined
    const isFetched = await (known ?? fetchFeed(network, tab))
    const hasPosts = isFetched || isFirst
    look.isFirst = false
    return hasPosts ? network.posts(tab) : undefined
  }
}
