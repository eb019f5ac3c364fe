import { isRecord } from '../core/isRecord.ts'
import { own } from '../core/own.ts'
import { registry } from '../core/registry.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Panel } from '../screen/index.ts'
import { dispatch } from './dispatch.ts'

type Opened = Panel | false | undefined

type Given = 'name' | 'label' | 'tab_id' | 'tab'

/** The functions by which patches know how a tab type opens from a list, and what each of them is given. */
const openers: Record<string, readonly [name: string, ...given: Given[]]> = {
  menu: ['showMoreMenuPanel', 'label'],
  cart: ['showMoreCartPanel', 'label', 'tab'],
  account: ['showMoreUserAccountPanel', 'label', 'tab'],
  gallery: ['showMoreGalleryPanel', 'label', 'tab'],
  quiz: ['showMoreQuizPanel', 'label', 'tab_id'],
  quizHistory: ['showMoreQuizHistoryPanel', 'label', 'tab_id'],
  rssfeed: ['showMoreNewsPanel', 'label', 'tab_id', 'tab'],
  videodirectory: ['showMoreVideoDirectory', 'label', 'tab_id'],
  facebook: ['showMoreFacebookLikePanel', 'label', 'tab_id'],
  twitter: ['showMoreTwitterLikerPanel', 'label', 'tab_id'],
  direction: ['showMoreDirectionPanel', 'label', 'tab_id'],
  directoryHead: ['showMoreDirectoryHeadPanel', 'name', 'label', 'tab_id'],
  shopBasket: ['showMoreBasketPanel', 'label', 'tab_id', 'tab'],
  shopBrands: ['showMoreBrandPanel', 'label', 'tab_id', 'tab'],
  shopDepts: ['showMoreDepartmentsPanel', 'label', 'tab_id', 'tab'],
  shopOffers: ['showMoreOffersPanel', 'label', 'tab_id', 'tab'],
  shopSearch: ['showMoreShopSearchPanel', 'label', 'tab_id', 'tab'],
  mrw_training: ['showMoreFitnessTracker', 'label', 'tab_id'],
  mrw_fooddiary: ['showMoreFoodDiary', 'label', 'tab_id'],
}

/** `showMoreQuizPanel(title, tabId)` and its like. */
export const tabOpeners: Record<string, (...given: unknown[]) => Opened> = Object.fromEntries(
  Object.entries(openers).map(([type, [name, ...order]]) => [
    name,
    (...given: unknown[]) => {
      const tab = findTab(type, order, given)
      return tab && registry.tabTypeOf(type)?.list?.(tab, false)
    },
  ]),
)

/** Opens a tab from a list by its function, which a patch may have replaced. Undefined for types that have none. */
export function openerOf(tab: Tab): (() => Opened) | undefined {
  const opener = own(openers, tab.name)
  if (!opener) return undefined
  const [name, ...order] = opener
  const given = order.map((one) => (one === 'tab' ? tab : tab[one]))
  // The tab comes last in any case: not each of them can be found again.
  return () => tabOpeners[name]?.(...given, tab)
}

function findTab(type: string, order: readonly Given[], given: readonly unknown[]): Tab | undefined {
  for (const one of given) {
    // Some patches hand it over in a record of options.
    const tab = isRecord(one) && isRecord(one.tab) ? one.tab : one
    if (isRecord(tab) && 'tab_id' in tab) return tab as unknown as Tab
  }
  const [id, label] = (['tab_id', 'label'] as const).map((name) => given[order.indexOf(name)])
  const byId = id !== undefined && state.json_Tab_buf?.tabs.find(({ tab_id }) => tab_id === String(id))
  return (
    byId || dispatch.findTab(state.json_TabInfo?.tabs, type, label === undefined ? undefined : String(label))
  )
}
