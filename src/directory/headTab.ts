import { html } from 'lit-html'
import { isRecord, recordsIn } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import type { Tab } from '../core/types.ts'
import { Component, type Item, type PanelConfig } from '../screen/index.ts'
import { dispatch } from '../shell/dispatch.ts'
import { pageBackground } from '../shell/page.ts'
import { listRow } from '../ui/listRow.ts'
import { LoadedList } from '../ui/loadedList.ts'
import { mask } from '../ui/mask.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { wayToEnd, type ScrolledBar } from './barSlider.ts'
import { openCategory } from './categories.ts'
import { decorations } from './decorations.ts'
import { directoryData } from './directoryData.ts'
import { entriesOf } from './entries.ts'
import { plainText } from './plainText.ts'
import { directorySkin, type DirectorySkin } from './skin.ts'
import type { DirectoryCategory, Id } from './types.ts'

/** The tab with a head of its own: a logo beside buttons for categories. Its list shows what the chosen one holds. */
export const headTab = {
  describe(
    type: string,
    title: string,
    isOnList: boolean,
    tabId: string,
  ): PanelConfig & { childHasTitlebar: true } {
    const tabs = state.json_Tab_buf?.tabs
    const tab = dispatch.findTabById(tabs, tabId) ?? dispatch.findTab(tabs, type, title)
    if (!tab) return { title, childHasTitlebar: true }
    let chosen: Id | undefined
    const list = headTab.createList(tab, () => chosen)
    const choose = async (id: Id) => {
      chosen = id
      mask.show()
      await list.load()
      mask.hide()
    }
    return {
      id: isOnList ? `${type}-${++state.overlaypanel_index}_${tab.tab_id}` : tab.tab_id,
      title,
      cls: type,
      layout: 'vbox',
      scroll: false,
      bodyStyle: pageBackground(tab),
      items: [...(isOnList ? [] : statusBar()), head(tab, (id) => void choose(id)), list],
      childHasTitlebar: true,
    }
  },

  /** What the chosen category holds, or else the first. At first it shows what the start has fetched of that. */
  createList(tab: Tab, chosen?: () => Id | undefined): LoadedList<DirectoryCategory> {
    const skin = headSkin(tab)
    let isShown = false
    return new LoadedList<DirectoryCategory>({
      isPublic: true,
      cls: 'oddevenlist leads-on',
      flex: 1,
      scroll: true,
      async load() {
        const id = chosen?.() ?? entriesOf(tab)[0]?.id
        const isThere = !isShown && isKept(id)
        isShown = true
        return isThere || id === undefined || (await fetchHead(id)) ? keptCategories() : undefined
      },
      row: ({ directory_icon, directory_name }) =>
        listRow({
          icon: directory_icon ? ownerHtml(decorations.categoryIcon(directory_icon)) : undefined,
          title: plainText(directory_name),
        }),
      emptyText: skin.noCategories,
      onTap: ({ directory_id = '', directory_name = '' }) => {
        void openCategory(skin, { id: directory_id, title: directory_name }, { useCopy: false })
      },
    })
  },
}

function headSkin(tab: Tab): DirectorySkin {
  return {
    ...directorySkin(tab),
    hasBadges: false,
    notes: ['phone', 'range', 'price'],
    mayBeFixed: false,
    noListings: '',
    noCategories: '',
    isWhite: false,
    endSpace: state.tabbar_margin,
    errorUid: 116,
  }
}

/** False when the service could not be reached. */
async function fetchHead(categoryId: Id): Promise<boolean> {
  let isThere = true
  await directoryData.fetchHead(categoryId, undefined, () => (isThere = false))
  return isThere
}

/** All head tabs share one copy. Older versions have not noted whose it is. */
function isKept(categoryId: Id | undefined): boolean {
  const keptId = local.getItem('DirectoryHeadListId') ?? String(categoryId)
  return local.getItem('DirectoryHeadListData') !== null && keptId === String(categoryId)
}

function keptCategories(): DirectoryCategory[] {
  const kept = storedJson('DirectoryHeadListData')
  return isRecord(kept) ? recordsIn(kept.directory) : []
}

function statusBar(): Item[] {
  const height = platformInfo.requiresSpaceForStatusBar()
  return height > 0 ? [{ xtype: 'component', cls: 'status_bar', height }] : []
}

function head(tab: Tab, onChoose: (id: Id) => void): Component {
  const logo = typeof tab.headlogo === 'string' ? tab.headlogo : ''
  const choose = (button: Element, id: Id) => {
    for (const one of button.parentElement?.children ?? []) one.ariaPressed = String(one === button)
    onChoose(id)
  }
  const buttons = entriesOf(tab).map(
    ({ id, name }, position) =>
      html`<button
        type="button"
        class="DirectoryHeadMenuButton"
        aria-pressed=${position === 0}
        @click=${(event: Event) => choose(event.currentTarget as Element, id)}
      >
        ${plainText(name)}
      </button>`,
  )
  return new Component({
    cls: 'directory_head header_bar_standard',
    content: html`${logo ? html`<img src=${logo} alt="" />` : ''}
      <div class="directory_head_bar">${buttons}</div>
      <button
        type="button"
        class="directoryHead_right_arrow"
        aria-label="More"
        @click=${({ currentTarget }: Event) => {
          const bar = (currentTarget as Element).previousElementSibling
          bar?.scrollTo({ left: nextPosition(bar), behavior: 'smooth' })
        }}
      >
        &gt;
      </button>`,
    listeners: { render: hideIdleArrow },
  })
}

/** A page further on, then the end, then the start again. */
export function nextPosition(bar: ScrolledBar): number {
  const rest = wayToEnd(bar)
  return rest === 0 ? 0 : bar.scrollLeft + Math.min(rest, bar.clientWidth)
}

/** The arrow leaves its place to the buttons when they all fit. */
function hideIdleArrow({ el }: Component): void {
  const bar = el.querySelector('.directory_head_bar')
  const arrow = el.querySelector<HTMLElement>('.directoryHead_right_arrow')
  if (!bar || !arrow) return
  const measure = () => {
    arrow.hidden = true
    arrow.hidden = bar.scrollWidth <= bar.clientWidth
  }
  new ResizeObserver(measure).observe(el)
}
