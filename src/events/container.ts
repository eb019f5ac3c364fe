import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel, type Item } from '../screen/index.ts'
import { SegmentedButton } from '../screen/choiceFields.ts'
import { childPanels, closePage, openPages } from '../shell/page.ts'
import { TabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { Events } from './screens.ts'

type ViewName = 'List' | 'Calendar'

interface View {
  panel: Panel
  reload(): Promise<void>
}

/** An events tab: its list, its calendar, or both. */
export class EventsContainer extends TabScreen {
  private readonly names: readonly ViewName[]
  private current: View | undefined
  private hasShown = false

  constructor(title: string, names: readonly ViewName[], options: TabScreenOptions = {}) {
    // A list on the bar may hold a tab of the same name.
    const card = state.json_TabInfo?.tabs.find(({ name, label }) => name === 'event' && label === title)
    super('event', 'event', title, { ...options, tab: options.tab ?? card })
    this.names = names
  }

  override body(): Panel {
    const { names, tab } = this
    const tabType = typeof tab?.type === 'string' && tab.type ? tab.type : 'tab'
    const repository = new Events.Repository({ tabId: tab?.tab_id, tabType })
    const make = {
      List: () => new Events.EventsWidget({ repository, tab }),
      Calendar: () => new Events.CalendarView({ repository, tab }),
    }
    const views = names.map((name) => make[name]())
    this.current = views[0]
    const cards = new Panel({ layout: 'card', items: views.map(({ panel }) => panel) })
    if (views.length > 1) {
      const show = (position: number) => {
        this.current = views[position]
        cards.setActiveItem(position, { type: 'slide', duration: 300 })
        void this.current?.reload()
      }
      cards.addDocked(switchBar(names, show))
    }
    return cards
  }

  /** Slides a page in over the tab. */
  addFullPanel(page: Panel): void {
    childPanels.showTabmenuPanel(page)
  }

  /** Closes the topmost page over the tab. False when there is none. */
  slideBack(): boolean {
    const top = this.pagesAbove().at(-1)
    if (top) closePage(top)
    return top !== undefined
  }

  hideOverlayPanels(): void {
    // Those above it close, too.
    const [lowest] = this.pagesAbove()
    if (lowest) closePage(lowest)
  }

  private pagesAbove(): Panel[] {
    const open = openPages()
    return open.slice(open.indexOf(this.panel) + 1)
  }

  override onShow(): void {
    // At the first look the view loads by itself.
    if (this.hasShown) void this.current?.reload()
    this.hasShown = true
  }
}

function switchBar(names: readonly ViewName[], show: (position: number) => void): Item {
  const options = names.map((text, value) => ({ value, text }))
  const buttons = new SegmentedButton({ name: 'events_view', options, value: 0 })
  buttons.on('change', (_: unknown, position: number) => show(position))
  return { cls: 'events_segment_headerbar', items: [buttons] }
}

/** Which views a tab has. */
export function viewsOf(tab: Tab | undefined): ViewName[] {
  if (tab?.view === 'cal') return ['Calendar']
  return tab?.view === 'combine' ? ['List', 'Calendar'] : ['List']
}
