import { drawn } from '../core/drawn.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { List, Panel, PanelConfig } from '../screen/index.ts'
import { colours } from '../shell/appearance/colours.ts'
import { childPanels, pageBackground } from '../shell/page.ts'
import { showMore } from '../shell/showMore.ts'
import { button, type ButtonDescription } from '../ui/button.ts'
import { localiseText } from '../ui/localiseText.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { playTapped } from '../ui/videoPlaceholder.ts'
import { contentAudio } from './contentAudio.ts'
import { contentHtml } from './contentHtml.ts'
import { favourites, type Favourite } from './favourites.ts'

/** Pages that the owner has written in the builder. */
export const contentPage = {
  /** The description of a page; `more` is 1 for one that opens over the current screen. */
  describe(_name: string, title: string, more: 0 | 1, tabId: string, tab: Tab): PanelConfig {
    const html = typeof tab.tab_blob === 'string' ? tab.tab_blob : ''
    const prepare = (panel: Panel) => {
      contentPage.bindVideos()
      frameLooseText(panel.body.querySelector('.owner_page') ?? panel.body)
      // Once the page is drawn: measuring it before would draw it twice.
      void drawn().then(() => keepTablesInside(panel.body))
    }
    return {
      id: more ? `blobpanel-${++state.overlaypanel_index}_${tabId}` : tabId,
      title,
      cls: 'blob_panel safearea_scroller_panel',
      scroll: !Number.parseInt(String(tab.disable_scroll)),
      bodyStyle: `${pageBackground(tab, 'cover')}; color: ${textColour(tab)}`,
      bottomMargin: more ? state.tabbar_margin_px : undefined,
      content: ownerHtml(contentHtml.prepare(html)),
      listeners: { render: prepare, show: prepare },
    }
  },

  /** Opens a page over the current screen. From the list of favourites it can be taken out of them. */
  open(title: string, tabId: string, isFavourite: boolean, list: List<Favourite> | false, tab: Tab): Panel {
    const config = contentPage.describe(tab.name, title, 1, tabId, tab)
    const remove = button.createHeaderConfig({
      vl_button_type: 'delete',
      tab_json: tab,
      text: 'Delete',
      handler() {
        favourites.remove(panel.id, title, list)
        childPanels.handleBackButtonTap(panel)
      },
    })
    const canKeep = (contentPage.findTab(tabId) || undefined)?.add_fav === 'true'
    const action = isFavourite ? [remove] : canKeep ? [favouriteButton(tab, String(config.id))] : []
    const panel = showMore(
      {
        ...config,
        itemId: `blobPanel${tabId}`,
        // However the page is left, its sound ends.
        listeners: { ...config.listeners, hide: () => contentAudio.stop() },
      },
      { tab, buttons: [{ xtype: 'spacer' }, ...action] },
    )
    return panel
  },

  /** A tab of any type; an empty text when there is none, so that old callers can read its fields. */
  findTab(tabId: string | number): Tab | '' {
    const isWanted = (tab: Tab) => String(tab.tab_id) === String(tabId)
    for (const tab of state.json_Tab_buf?.tabs ?? []) {
      const found = isWanted(tab) ? tab : tab.pages?.find(isWanted)
      if (found) return found
    }
    return ''
  },

  /** Taps on the video placeholders that are on the page now go to the video player. */
  bindVideos(): void {
    for (const element of document.querySelectorAll<HTMLElement>('.youtubevideo')) {
      element.onclick = playTapped
    }
  },
}

/** The star in the title bar. Of the key, the part after its "_" names the page. */
export function favouriteButton(tab: Tab | undefined, key: string): ButtonDescription {
  return button.createHeaderIconConfig({
    vl_button_type: 'favourite',
    tab_json: tab,
    iconCls: 'favorites',
    label: localiseText.getText('tab-content|text|favourite', { case: 'title' }),
    style: 'border-radius: 18px;',
    handler: () => favourites.add(key, tab?.label),
  })
}

/** Text without a colour of its own must be readable on the tab's colour, too. */
function textColour({ bg }: Tab): string {
  if (typeof bg === 'string' && bg.startsWith('#'))
    return colours.contrastColour(bg, 0.5, '#FFFFFF', '#000000')
  return String(state.json_AppearanceInfo?.page_text_colour ?? 'inherit')
}

const wording = 'a,abbr,b,big,br,button,cite,code,em,font,i,label,mark,q,s,small,span,strong,sub,sup,u'
const media = 'img,video,iframe,embed,object,canvas,svg'

/** Words that stand in the page without a paragraph get one: plain text keeps the page's margin. */
function frameLooseText(page: Element): void {
  let words: Node[] = []
  const frame = () => {
    const [first] = words
    if (first && words.some((node) => node.textContent?.trim())) {
      const paragraph = document.createElement('div')
      paragraph.className = 'blob_text'
      page.insertBefore(paragraph, first)
      paragraph.append(...words)
    }
    words = []
  }
  for (const node of [...page.childNodes]) {
    const isWording = node instanceof Element && node.matches(wording) && !node.querySelector(media)
    if (node instanceof Text || isWording) words.push(node)
    else frame()
  }
  frame()
}

/** A table that is wider than the page scrolls by itself, and the text around it stays where it is. */
function keepTablesInside(body: HTMLElement): void {
  const edge = body.getBoundingClientRect().right
  for (const table of body.querySelectorAll('table')) {
    if (table.getBoundingClientRect().right <= edge || table.closest('.blob_wide')) continue
    const frame = document.createElement('div')
    frame.className = 'blob_wide'
    frame.tabIndex = 0
    table.replaceWith(frame)
    frame.append(table)
  }
}
