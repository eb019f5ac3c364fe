import type { Tab } from '../core/types.ts'
import { List, Panel } from '../screen/index.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { pageBackground } from '../shell/page.ts'
import { listRow } from '../ui/listRow.ts'
import { stateView } from '../ui/stateView.ts'
import { chartTab } from './chartTab.ts'
import { suggestionRows, suggestions } from './suggestions.ts'
import type { ChartAlerts } from './types.ts'

/** The tab with questions that the user may take over. */
export const suggestionTab = {
  createChartAlertPanel(_name: string, title: string, tab?: Tab): Panel {
    const list = new List<ChartAlerts>({
      store: suggestionRows,
      row: ({ command, date }) => listRow({ title: command, text: date }),
      rowCls: (_suggestion, position) => rowClass(position + 1),
      emptyText: stateView('empty', { text: 'No suggestions', retry: () => void suggestions.refresh() }),
      onPull: (done) => void suggestions.refresh().then(done),
      onTap: (suggestion) => chartTab.takeOver(suggestion),
    })
    return new Panel({ title, cls: 'page', scroll: true, bodyStyle: pageBackground(tab), items: [list] })
  },
}
