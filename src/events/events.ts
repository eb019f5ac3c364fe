import type { Tab } from '../core/types.ts'
import type { Panel } from '../screen/index.ts'
import { openPage } from '../shell/page.ts'
import { openTabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { CalendarView } from './calendarView.ts'
import { EventsContainer, viewsOf } from './container.ts'
import { EventsWidget } from './eventList.ts'
import { EventPage } from './eventPage.ts'
import { Repository } from './repository.ts'
import { Events } from './screens.ts'

Object.assign(Events, { Repository, EventsContainer, EventsWidget, EventPage, CalendarView })

export const events = {
  /** The card of a tab on the bar, or else a page that is on show at once. */
  createEventsPanel(title: string, options: TabScreenOptions, _tabId: string, tab: Tab): Panel {
    return openTabScreen(new Events.EventsContainer(title, viewsOf(tab), options), options)
  },

  showMoreEventsWidget(tab: Tab): Panel {
    return events.createEventsPanel(tab.label, { tab }, tab.tab_id, tab)
  },

  /** Opens the tab over a listing that takes bookings. */
  showEventsWidget(tab: Tab): void {
    const screen = new Events.EventsContainer(tab.label, viewsOf(tab), { tab })
    const listeners = { show: () => screen._event_show() }
    openPage({ tab, title: tab.label, layout: 'fit', scroll: false, items: [screen._mainPanel()], listeners })
  },
}
