import { html, nothing, type TemplateResult } from 'lit-html'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Item, List, PanelConfig } from '../screen/index.ts'
import { lowerStrip } from '../shell/appearance/backgrounds.ts'
import { openPage, pageBackground } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { webPageOf } from '../ui/links.ts'
import { listRow } from '../ui/listRow.ts'
import { LoadedList } from '../ui/loadedList.ts'
import { feedHtml } from '../ui/ownerHtml.ts'
import { feeds, type NewsEntry } from './feeds.ts'

/** Tabs with the news of an outside feed. */
export const news = {
  /** The description of a tab; `more` is 1 for one that opens over the current screen. */
  createNewsPanel(_name: string, title: string, more: 0 | 1, tabId: string, tab: Tab): PanelConfig {
    let hasLoaded = false
    const list = new LoadedList<NewsEntry>({
      isPublic: true,
      cls: 'oddevenlist leads-on',
      async load() {
        // The start has fetched the feed. A pull and "Try again" ask anew.
        if (hasLoaded || !feeds.json_News_Shopping[tabId]) await feeds.getNewsData(tab.url, tabId)
        hasLoaded = true
        return feeds.createJSONNewsMenu(tabId)
      },
      row: ({ title, publishedDate }) =>
        listRow({ title: html`<div class="news_title">${feedHtml(title)}</div>`, text: publishedDate ?? '' }),
      onTap: (_entry, position) => news.showNewsDetail(list, position, tab),
    })
    return {
      title,
      scroll: true,
      bodyStyle: pageBackground(tab, 'cover'),
      items: [list],
      dockedItems: [...(more ? [] : ownTitleBar(title)), ...lowerStrip(tab)],
    }
  },

  showNewsDetail(list: List<NewsEntry>, position: number, tab: Tab): void {
    const entry = list.store.getAt(position)
    if (entry) openPage({ tab, title: tab.label, content: article(entry) })
  },
}

/** Apps with a shop have a title bar for each tab. */
function ownTitleBar(title: string): Item[] {
  if (!state.shopping_is_in_app) return []
  const items: Item[] = [{ xtype: 'spacer' }, button.createAboutConfig()]
  return [{ xtype: 'toolbar', cls: 'header_bar', title, items }]
}

function article({ title, link, content, publishedDate, media_type, media_url }: NewsEntry): TemplateResult {
  const isPicture = media_type?.includes('image/') && media_url
  return html`<article class="news_article">
    <h1>${webPageOf(link) ? html`<a href=${link} data-outside>${feedHtml(title)}</a>` : feedHtml(title)}</h1>
    <p class="news_date">${publishedDate}</p>
    ${isPicture ? html`<img class="news_picture" src=${media_url} alt="" />` : nothing}
    <div>${content ? feedHtml(content) : 'No content available.'}</div>
  </article>`
}
