import { html } from 'lit-html'
import { inGroups } from '../core/inGroups.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel } from '../screen/index.ts'
import { navigate } from '../shell/navigate.ts'
import { listRow } from '../ui/listRow.ts'
import { LoadedList } from '../ui/loadedList.ts'
import { localiseText } from '../ui/localiseText.ts'
import { localTime } from '../ui/localTime.ts'
import { stateButton } from '../ui/stateView.ts'
import { addMonths, readDay } from './days.ts'
import { currentMonth, isPrevious, type EventsQuery, type Repository } from './repository.ts'
import { Events } from './screens.ts'
import type { EventRecord } from './types.ts'

interface EventsWidgetConfig {
  repository: Repository
  tab?: Tab | undefined
  /** Only the events of this day. */
  forDay?: string | undefined
}

/** The events of a tab, or of one day, or the user's own bookings. */
export class EventsWidget {
  readonly tab: Tab | undefined
  readonly areBookings: boolean
  readonly panel: Panel
  private readonly list: LoadedList<EventRecord>
  private readonly repository: Repository
  private readonly forDay: string | undefined
  /** The next load hasn't been asked for by the user, who hears nothing of a failure. */
  private isSilent = true

  constructor({ repository, tab, forDay }: EventsWidgetConfig) {
    this.tab = tab
    this.areBookings = tab?.type === 'user'
    this.repository = repository
    this.forDay = forDay
    const groupBy = (event: EventRecord) => this.groupOf(event)
    this.list = new LoadedList<EventRecord>({
      isPublic: !this.areBookings,
      cls: 'tab_events_list oddevenlist leads-on',
      load: () => this.load(),
      row,
      groupBy,
      emptyText: this.areBookings ? noBookings() : noEvents(),
      onTap: (event) => new Events.EventPage(event, this).open(),
    })
    this.panel = new Panel({ scroll: true, items: [this.list] })
  }

  /** Asks the service again. The rows on show stay until there are others. */
  reload(): Promise<void> {
    this.isSilent = true
    return this.list.load()
  }

  private async load(): Promise<EventRecord[] | undefined> {
    const { forDay, isSilent, list } = this
    this.isSilent = false
    const isFirst = list.store.getCount() === 0
    const query: EventsQuery = forDay ? { forDay, forceReload: !isSilent } : fromToday()
    const events = await this.repository.getData({
      ...query,
      isWatched: () => !isSilent && list.isVisible(),
    })
    if (events) return inGroups(events, (event) => this.groupOf(event))
    // Whoever has pulled has been told.
    return isFirst ? undefined : [...list.store.all()]
  }

  private groupOf(event: EventRecord): string {
    const day = readDay(event.event_date)
    if (!day) return event.event_group || 'No Date'
    if (this.areBookings && isPrevious(event)) return 'Previous Events'
    return localTime.formatDateWithAppTimezone(day, 'MMMM YYYY')
  }
}

export const bookingTab = {
  /** Leads from the empty list of one's bookings to the events. */
  events_changeToBookingTab(): void {
    const tab = state.json_Tab_buf?.tabs.find(({ name, type }) => name === 'event' && type !== 'user')
    if (tab) navigate.changeToTab(tab.tab_id)
  },
}

function fromToday(): EventsQuery {
  const day = localTime.formatDateWithAppTimezone(new Date(), 'DD')
  return { month: addMonths(currentMonth(), 1), day, range: '12-month', forceReload: true }
}

function row({ event_name, event_date, event_place, event_image }: EventRecord) {
  const day = readDay(event_date)
  return listRow({
    cls: `eventWidget_row hasImage${event_image ? 1 : 0}`,
    title: event_name,
    text: html`${day && localTime.getDate(day)}
      <div>${event_place}</div>`,
    icon: event_image ?? undefined,
  })
}

function noEvents(): string {
  const key = 'tab-booking|placeholder|no events, please check again later'
  return localiseText.getText(key, { case: 'title' })
}

function noBookings() {
  const text = localiseText.getText('tab-booked|placeholder|no bookings', { case: 'sentence' })
  const label = localiseText.getText('tab-booked|button|make a booking', { case: 'title' })
  return html`<p>${text}</p>
    ${stateButton(label, () => bookingTab.events_changeToBookingTab())}`
}
