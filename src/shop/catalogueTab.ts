import { html } from 'lit-html'
import { jsonOf, type Reply } from '../core/request.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Item, Panel, PanelConfig } from '../screen/index.ts'
import { lowerStrip } from '../shell/appearance/backgrounds.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { listWhileOpen, openPage, pageBackground, type PageConfig } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { LoadedList } from '../ui/loadedList.ts'
import { catalogueEvents } from './catalogue.ts'

interface CatalogueTab {
  tab: Tab
  title: string
  list: Item
  /** The tab brings a title bar of its own. */
  hasTitleBar?: boolean
}

/** A tab that lists a part of the catalogue, with the tab's picture below. */
export function catalogueTab({ tab, title, list, hasTitleBar }: CatalogueTab): PanelConfig {
  const titleBar: Item = { xtype: 'toolbar', cls: 'header_bar', title, items: aboutButton() }
  return {
    title,
    scroll: true,
    bodyStyle: pageBackground(tab, 'cover'),
    items: [list],
    dockedItems: [...(hasTitleBar ? [titleBar] : []), ...lowerStrip(tab)],
  }
}

export function aboutButton(): Item[] {
  return [{ xtype: 'spacer' }, button.createAboutConfig()]
}

/** How lists of names look: departments, brands, offers. */
export const nameRows = {
  cls: 'oddevenlist leads-on',
  rowCls: (_row: object, position: number) => rowClass(position),
  row: ({ category }: { category: string }) =>
    html`<div class="row menu_category_item" title=${category}>
      <div class="row-text category_label">${category}</div>
    </div>`,
}

interface CatalogueList<T> {
  /** The rows of what is there; undefined when there is nothing yet. */
  rows: () => T[] | undefined
  /** Asks for it anew. */
  ask: () => Promise<Reply>
  take: (answer: unknown) => void
  onTap: (row: T, position: number) => void
}

/** A list of names. The start has fetched them; a pull fetches them again. */
export function catalogueList<T extends { category: string }>(config: CatalogueList<T>): LoadedList<T> {
  let isShown = false
  const list = new LoadedList<T>({
    isPublic: true,
    ...nameRows,
    onTap: config.onTap,
    load: () => {
      const isPull = isShown
      isShown = true
      return isPull || !config.rows() ? renew(config) : Promise.resolve(config.rows())
    },
  })
  const follow = () => {
    if (isShown) list.take(config.rows() ?? [])
  }
  catalogueEvents.on('late', follow)
  list.on('destroy', () => catalogueEvents.off('late', follow))
  return list
}

/** Undefined when nothing has come. */
export async function renew<T>({
  ask,
  take,
  rows,
}: Omit<CatalogueList<T>, 'onTap'>): Promise<T[] | undefined> {
  const answer = jsonOf(await ask())
  if (answer === undefined) return undefined
  take(answer)
  return rows()
}

/** Opens a page of the catalogue. */
export function openCataloguePage(config: PageConfig): Panel {
  const page = openPage(config)
  state.active_panel_Shopping = page
  listWhileOpen('subMenuPanel_Departments', page)
  return page
}
