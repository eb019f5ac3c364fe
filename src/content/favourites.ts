import { html } from 'lit-html'
import { helpers } from '../services/helpers.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { List, Store, type Panel, type PanelConfig } from '../screen/index.ts'
import { iconAddress, tabStyles } from '../shell/appearance/tabStyles.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { dispatch } from '../shell/dispatch.ts'
import { showBadge } from '../shell/mainPanel.ts'
import { showMore } from '../shell/showMore.ts'
import { tiers } from '../shell/tiers.ts'
import { pageBackground } from '../shell/page.ts'
import { localiseText } from '../ui/localiseText.ts'
import { storeOrTell } from '../ui/storeOrTell.ts'
import { toast } from '../ui/toast.ts'
import { contentPage } from './contentPage.ts'

/** A row of the list. */
export interface Favourite {
  title: string
  blob_id: string
  blob_icon: string
  cls: string
  has_icon: boolean
  /** The icon is a shape in the app's colour, not a picture. */
  masked: boolean
}

const KEY = 'FavouriteBlobTabIds'

/** The list whose row opens a page at this moment. */
let openingFrom: List<Favourite> | false = false

/** The content pages that the user keeps. */
export const favourites = {
  describe(_name: string, title: string, more: 0 | 1): PanelConfig {
    const list = new List<Favourite>({
      cls: 'more_panel page odd_even_row_styling',
      row: drawRow,
      rowCls: ({ cls }) => cls,
      emptyText: html`<div class="blob_favorite_none page_text">
        <span class="favorites"></span>${`No ${text('favourite')}s`}
      </div>`,
      listeners: { itemtap: openPage },
    })
    const update = () => list.setStore(favourites.rows())
    return {
      id: helpers.titleAsId(title) + (more ? ++state.overlaypanel_index : ''),
      title,
      cls: 'blobFavorite_panel safearea_scroller_panel',
      scroll: true,
      bodyStyle: pageBackground(undefined),
      items: [list],
      // The first card of an app renders, but is on show already.
      listeners: { render: update, beforeshow: update },
    }
  },

  open(title: string): Panel {
    const config = favourites.describe(title, title, 1)
    return showMore(config, { variable: 'overlay_BlobFavorite', widgetId: title })
  },

  /** A page that the owner has taken out stays stored: it may come back. */
  rows(): Store<Favourite> {
    const rows = storedIds().flatMap((id, position): Favourite[] => {
      const tab = contentPage.findTab(id)
      if (!tab) return []
      const has_icon = Boolean(tab.icon)
      return [
        {
          title: tab.label,
          blob_id: tab.tab_id,
          blob_icon: tab.icon || (tab.image ?? '').replace('/www/', ''),
          cls: rowClass(position),
          has_icon,
          masked: has_icon && Number.parseInt(String(tab.icon_mask)) === 1,
        },
      ]
    })
    return new Store(rows)
  },

  add(key: string, _title?: string): void {
    const ids = storedIds()
    const id = tabIdOf(key)
    if (!ids.includes(id) && !storeOrTell(() => store([...ids, id]))) return
    const what = localiseText.getText('tab-content|text|favourite')
    toast.af_notify({ text: `${text('tab-content|text|added to')} ${what}s` })
  },

  remove(key: string, _title: string | undefined, list: List<Favourite> | false): void {
    store(storedIds().filter((id) => id !== tabIdOf(key)))
    if (list) list.setStore(favourites.rows())
  },
}

/** The list that a page opens from, if it does. */
export function listBeingTapped(): List<Favourite> | false {
  return openingFrom
}

export function showFavouritesBadge(): void {
  showBadge('blobFavourite', storedIds().length)
}

function storedIds(): string[] {
  const ids = storedJson(KEY)
  return Array.isArray(ids) ? ids.map(String) : []
}

function store(ids: string[]): void {
  local.setItem(KEY, JSON.stringify(ids))
  showFavouritesBadge()
}

/** "blobpanel-3_1234" and "blobview-1_1234" both mean the tab 1234. */
function tabIdOf(key: string): string {
  return key.split('_')[1] ?? ''
}

/** As from any list of tabs, so that a locked page asks for the login. */
function openPage(list: List<Favourite>, position: number): void {
  setTimeout(() => list.deselect(), 500)
  const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, list.store.getAt(position)?.blob_id)
  if (!tab || !tiers.bridgeTapSafe()) return
  openingFrom = list
  try {
    tiers.showBridgeChildPanelTab(tab, {})
  } finally {
    openingFrom = false
  }
}

function drawRow({ title, blob_icon, has_icon, masked }: Favourite) {
  const icon =
    has_icon && !masked
      ? html`<img class="blob_favorite_icon" src=${iconAddress(blob_icon)} alt="" />`
      : html`<span
          class="blob_favorite_icon bridge_tab_item_img"
          style=${tabStyles.mask_icon_css(blob_icon)}
        ></span>`
  return html`<div class="bridge_tab_item" title=${title}>
    ${icon}
    <p class="bridge_tab_item_label bridge_tab_item_p">${title}</p>
  </div>`
}

function text(key: string): string {
  return localiseText.getText(key, { case: 'title' })
}
