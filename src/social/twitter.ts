import { html, nothing, type TemplateResult } from 'lit-html'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { objectTools } from '../core/tools/object.ts'
import { stringTools, type SentText } from '../core/tools/string.ts'
import type { Tab } from '../core/types.ts'
import type { PanelConfig } from '../screen/index.ts'
import { browser } from '../services/browser.ts'
import { dispatch } from '../shell/dispatch.ts'
import { feedTab, fetchInBackground, type Network } from './feedPanel.ts'
import { fetchParts } from './network.ts'
import { avatar, socialFeeds, type MastheadData } from './socialHelper.ts'

/** An account. Its pictures may be there for secure pages, too: "profile_image_url_https". */
interface TwitterUser {
  screen_name?: string
  name?: string
  profile_image_url?: string
  profile_banner_url?: string
  statuses_count?: number
  followers_count?: number
}

interface Tweet {
  text?: string | null
  created_at?: string
  user?: TwitterUser | null
  in_reply_to_screen_name?: string | null
  /** The tweet of somebody else that this one passes on. */
  retweeted_status?: Tweet
}

/** Tabs with an account on Twitter: its profile and its tweets. */
export const twitter = {
  /** What the network has sent, by tab. */
  users: {} as Record<string, TwitterUser | undefined>,
  timelines: {} as Record<string, Tweet[] | undefined>,
  /** The follow button tapped last. After its "-" stands the tab. */
  tappedButton: '',

  describe(_name: string, title: string, _more: 0 | 1, tabId: string): PanelConfig {
    return { ...feedTab(network, title, tabId), cls: `twitter_like_panel${tabId}` }
  },

  /** Fetches a profile and its tweets. False when the tweets could not be had. */
  async fetch(url: SentText, tabId: string): Promise<boolean> {
    const { users, timelines } = twitter
    if (!url) {
      users[tabId] = {}
      timelines[tabId] = []
      return true
    }
    const screen_name = String(url).replaceAll('@', '')
    const questions = {
      info: { path: 'twitter/userInfo.php', query: { screen_name } },
      feed: {
        path: 'twitter/userTimeline.php',
        query: { exclude_replies: 'true', include_rts: 'true', screen_name },
      },
    }
    return fetchParts(tabId, questions, {
      info: (answer) => (users[tabId] = isRecord(answer?.value) ? answer.value : {}),
      feed(answer) {
        timelines[tabId] = Array.isArray(answer?.value) ? answer.value.filter(isRecord) : undefined
        if (answer) local.keep('tweeter_posts', answer.text)
      },
    })
  },

  /** Opens the account's profile, where the user can follow it. */
  openProfile(url: string, buttonId: string): void {
    twitter.tappedButton = buttonId
    browser.openOutside(settings.twitterWebURL + url)
  },

  /** The address at a path, on a secure page the one for such pages. */
  addressAt(object: unknown, key: string): string {
    const at = (path: string) =>
      objectTools.getProperty(object, path, { expectedType: 'string' }) as string | null
    return (location.protocol === 'https:' && at(`${key}_https`)) || at(key) || ''
  },
}

export const twitterTab = {
  masthead(tabId: string): MastheadData {
    const user = twitter.users[tabId] ?? {}
    const buttonId = `TwitterFollowButton-${tabId}`
    return {
      tab_id: tabId,
      has_data: Boolean(user.screen_name),
      outer_cls: `twitterlike twitterlike-masthead-${tabId}`,
      header_cls: `twitterlike-header-${tabId}`,
      banner_url: twitter.addressAt(user, 'profile_banner_url'),
      avatar_url: twitter.addressAt(user, 'profile_image_url'),
      name: user.name ?? '',
      screen_name: `@${user.screen_name}`,
      statistics: [
        { value_cls: 'twitterlike-statusescount', value: user.statuses_count, label: 'Tweets' },
        {
          value_cls: 'twitterlike-followerscount',
          value_id: `TWT_Likes_Count-${tabId}`,
          value: user.followers_count,
          label: 'Followers',
        },
      ],
      follow_button_id: buttonId,
      follow_button_label: 'Follow',
      follow_button_onclick() {
        const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)
        twitter.openProfile(tab?.url ?? '', buttonId)
      },
    }
  },
}

const network: Network<Tweet> = {
  cls: 'twt_posts_list',
  panelCls: 'x-light',
  masthead: ({ tab_id }) => twitterTab.masthead(tab_id),
  fetch: ({ url, tab_id }) => twitter.fetch(url, tab_id),
  posts: ({ tab_id }) => twitter.timelines[tab_id],
  row: drawTweet,
}

export const fetchAhead = (tab: Tab) => void fetchInBackground(network, tab)

function drawTweet(tweet: Tweet): TemplateResult {
  const { retweeted_status: original } = tweet
  const { text, user, created_at, in_reply_to_screen_name: repliesTo } = original ?? tweet
  const kinds = `${original ? 'is_retweet' : ''} ${repliesTo ? 'is_reply' : ''}`
  return html`<article class="social_post ${kinds}">
    ${original ? html`<div class="retweeted">Retweeted by @${tweet.user?.screen_name}</div>` : nothing}
    ${avatar(twitter.addressAt(user, 'profile_image_url'))}
    <div class="title">${user?.name}</div>
    <div class="subtitle">
      @${user?.screen_name} · ${created_at ? socialFeeds.miniStamp(created_at) : nothing}
    </div>
    ${repliesTo ? html`<div class="reply_to">Replying to @${repliesTo}</div>` : nothing} ${drawText(text)}
  </article>`
}

/** A tap on the text opens the first link in it. The network writes "&" and its like as entities. */
function drawText(sent: Tweet['text']): TemplateResult | typeof nothing {
  const text = stringTools.decodeSpecialHtml(sent)
  if (!text) return nothing
  const [, link] = /\s(http\S*)/.exec(text) ?? []
  if (!link) return html`<div class="body" dir="auto">${text}</div>`
  const open = () => browser.openOutside(link)
  return html`<button type="button" class="body" dir="auto" @click=${open}>${text}</button>`
}
