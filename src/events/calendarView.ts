import type { Tab } from '../core/types.ts'
import { Panel } from '../screen/index.ts'
import { openPage } from '../shell/page.ts'
import { localTime } from '../ui/localTime.ts'
import { addMonths, readDay } from './days.ts'
import { readTime } from './eventTimes.ts'
import { MonthGrid } from './monthGrid.ts'
import type { EventsQuery, Repository } from './repository.ts'
import { Events } from './screens.ts'

/** A month with a dot for each event. A tap on a day opens its events. */
export class CalendarView {
  readonly panel: Panel
  private readonly grid: MonthGrid
  private readonly repository: Repository
  private readonly tab: Tab | undefined
  /** How many events each day has. */
  private readonly counts = new Map<string, number>()

  constructor({ repository, tab }: { repository: Repository; tab: Tab | undefined }) {
    this.repository = repository
    this.tab = tab
    this.grid = new MonthGrid({
      dots: (day) => this.counts.get(day) ?? 0,
      onDay: (day) => this.openDay(day),
      onMonth: (month, direction) => void this.load({ month, direction, range: '3-month' }),
    })
    this.panel = new Panel({ scroll: true, items: [this.grid] })
    this.panel.on('render', () => {
      // When it comes on show later, it is reloaded.
      if (this.panel.shown) void this.load({ month: addMonths(this.grid.month, -1), range: '4-month' })
    })
  }

  reload(): Promise<void> {
    return this.load({ month: this.grid.month, range: '3-month' })
  }

  private async load(query: EventsQuery): Promise<void> {
    const events = await this.repository.getData({ isWatched: () => this.panel.isVisible(), ...query })
    if (!events) return
    this.counts.clear()
    for (const { event_date, event_time_from, event_time_to } of events) {
      const day = readDay(event_date)
      if (!day || !readTime(event_time_from) || !readTime(event_time_to)) continue
      this.counts.set(day, (this.counts.get(day) ?? 0) + 1)
    }
    this.grid.draw()
  }

  private openDay(forDay: string): void {
    const { repository, tab } = this
    const list = new Events.EventsWidget({ repository, tab, forDay })
    openPage({ tab, title: localTime.getDate(forDay), layout: 'fit', scroll: false, items: [list.panel] })
  }
}
