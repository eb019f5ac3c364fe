import { html, nothing, type TemplateResult } from 'lit-html'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import type { Tab } from '../core/types.ts'
import type { PanelConfig } from '../screen/index.ts'
import { browser } from '../services/browser.ts'
import { hidePicture } from '../ui/hidePicture.ts'
import { feedTab, fetchInBackground, type Network } from './feedPanel.ts'
import { askNetwork, fetchParts } from './network.ts'
import { avatar, socialFeeds, type MastheadData } from './socialHelper.ts'

/** The profile of a page. Without an id there is none. */
interface FacebookPage {
  id?: string
  name?: string
  category?: string
  cover?: { source?: string } | null
  likes?: unknown
  fan_count?: unknown
  /** The page's address. */
  link?: string
}

interface FacebookPost {
  message?: string
  name?: string
  caption?: string
  description?: string
  picture?: string
  full_picture?: string
  link?: string
  from?: { name?: string }
  updated_time?: string
}

interface FacebookFeed {
  data?: FacebookPost[]
  /** `next` names the page that follows. */
  paging?: { next?: string }
}

/** What the list shows of a post. */
interface ShownPost extends FacebookPost {
  avatar: string
}

const path = 'facebook/pageFeed.php'
const extra_fields = 'full_picture,attachments'
/** Pages without a post to show that are passed over in one go. */
const longestGap = 5

/** Tabs with a page on Facebook: its profile and its posts. */
export const facebook = {
  /** What the network has sent, by tab. */
  pages: {} as Record<string, FacebookPage | undefined>,
  feeds: {} as Record<string, FacebookFeed | undefined>,
  /** The like button tapped last. After its "-" stands the tab. */
  tappedButton: '',

  describe(_name: string, title: string, _more: 0 | 1, tabId: string): PanelConfig {
    return { ...feedTab(network, title, tabId), cls: `facebook_like_panel${tabId}` }
  },

  /** Fetches a profile and the first posts. False when the posts could not be had. */
  async fetch(url: string | null | undefined, tabId: string): Promise<boolean> {
    const { pages, feeds } = facebook
    if (!url) {
      pages[tabId] = {}
      feeds[tabId] = { data: [] }
      return true
    }
    const questions = {
      info: { path: 'facebook/pageInfo.php', query: { page: url } },
      feed: { path, query: { page: url, extra_fields } },
    }
    return fetchParts(tabId, questions, {
      info: (answer) => (pages[tabId] = withLikes(answer?.value)),
      feed(answer) {
        feeds[tabId] = readFeed(answer?.value)
        if (answer) local.keep('facebook_posts', answer.text)
      },
    })
  },

  /** Opens the page, where the user can like it. */
  openPage(urlPageLike: string | undefined, buttonId: string): void {
    facebook.tappedButton = buttonId
    if (urlPageLike) browser.openOutside(urlPageLike)
  },
}

export const facebookTab = {
  masthead(tabId: string): MastheadData {
    const page = facebook.pages[tabId] ?? {}
    const buttonId = `FB_Like_Button-${tabId}`
    return {
      tab_id: tabId,
      has_data: Boolean(page.id),
      outer_cls: `facebooklike facebooklike-masthead-${tabId}`,
      header_cls: `facebooklike-header-${tabId}`,
      banner_url: page.cover?.source ?? null,
      avatar_url: avatarOf(page),
      name: page.name ?? '',
      screen_name: page.category ?? '',
      statistics: [{ value_cls: 'facebooklike-likescount', value: page.likes, label: 'Likes' }],
      follow_button_id: buttonId,
      follow_button_label: 'Like',
      follow_button_onclick: () => facebook.openPage(page.link, buttonId),
    }
  },
}

export const network: Network<ShownPost> = {
  cls: 'fb_posts_list',
  masthead: ({ tab_id }) => facebookTab.masthead(tab_id),
  fetch: ({ url, tab_id }) => facebook.fetch(url, tab_id),
  posts({ tab_id }) {
    const posts = facebook.feeds[tab_id]?.data
    return posts && shownPosts(posts, tab_id)
  },
  hasNextPage: ({ tab_id }) => Boolean(facebook.feeds[tab_id]?.paging?.next),
  async fetchNextPage(tab, from) {
    const { tab_id } = tab
    for (let pages = 0; pages < longestGap; pages++) {
      const feed = facebook.feeds[tab_id]
      const next = feed?.paging?.next
      if (!next) return []
      const page = facebook.pages[tab_id]?.id
      const answer = await askNetwork({ path, query: { page, extra_fields, next } })
      // A refresh has brought other posts since.
      if (!answer || feed !== facebook.feeds[tab_id]) return undefined
      const { data = [], paging } = readFeed(answer.value)
      facebook.feeds[tab_id] = {
        data: [...(feed.data ?? []), ...data],
        // A page that names itself as the next one is the last.
        ...(paging && paging.next !== next && { paging }),
      }
      // Once the feed has begun anew in the background, its next pages are on show already.
      const posts = network.posts(tab)?.slice(from) ?? []
      if (posts.length > 0) return posts
    }
    return []
  },
  row: drawPost,
}

export const fetchAhead = (tab: Tab) => void fetchInBackground(network, tab)

function withLikes(profile: unknown): FacebookPage {
  if (!isRecord(profile)) return {}
  const { likes, fan_count } = profile as FacebookPage
  return { ...profile, likes: [likes, fan_count].find((count) => /^\d+$/.test(String(count))) ?? likes }
}

function readFeed(value: unknown): FacebookFeed {
  if (!isRecord(value)) return {}
  const { data, paging } = value
  return {
    ...(Array.isArray(data) && { data: data.filter(isRecord) }),
    ...(isRecord(paging) && { paging }),
  }
}

function avatarOf({ id }: FacebookPage): string {
  return `${settings.facebookPictureURL}${id}/picture`
}

/** Posts that have something to show. */
function shownPosts(posts: readonly FacebookPost[], tabId: string): ShownPost[] {
  const picture = avatarOf(facebook.pages[tabId] ?? {})
  return posts
    .filter(
      (post) =>
        post.full_picture || post.picture || post.link || post.caption || post.description || post.message,
    )
    .map((post) => ({ ...post, avatar: picture }))
}

function drawPost(post: ShownPost): TemplateResult {
  return html`<article class="social_post fb_post_item" dir="auto">
    ${avatar(post.avatar)}
    <div class="title">${post.from?.name}</div>
    <div class="subtitle">${post.updated_time ? timeOf(post.updated_time) : nothing}</div>
    ${post.message ? html`<div class="body" dir="auto">${post.message}</div>` : nothing} ${attachment(post)}
  </article>`
}

function attachment({ name, caption, description, picture, full_picture, link }: FacebookPost) {
  const title = name === 'Timeline Photos' ? '' : name
  const image = full_picture || picture
  const lines = [
    { cls: 'att_name', text: title },
    { cls: 'att_caption', text: caption },
    { cls: 'att_descr', text: description },
  ].filter(({ text }) => text)
  if (!image && lines.length === 0) return nothing
  const content = html`
    ${image ? html`<img src=${image} alt="" loading="lazy" @error=${hidePicture} />` : nothing}
    ${lines.map(({ cls, text }) => html`<span class=${cls} dir="auto">${text}</span>`)}
  `
  if (!link) return html`<div class="attachment">${content}</div>`
  const open = () => browser.openOutside(link)
  return html`<button
    type="button"
    class="attachment"
    aria-label=${lines.length > 0 ? nothing : 'Open'}
    @click=${open}
  >
    ${content}
  </button>`
}

/** Browsers differ in zones without a colon: "2025-12-05T14:30:00+0000". */
function timeOf(stamp: string): string {
  return socialFeeds.miniStamp(stamp.replace(/([+-]\d\d)(\d\d)$/, '$1:$2'), true)
}
