import type { Tab } from '../core/types.ts'
import type { Item, Panel } from '../screen/index.ts'
import { navigate } from '../shell/navigate.ts'
import { openTabScreen } from '../shell/tabScreen.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { dateFieldForm } from '../ui/dateFields.ts'
import { ChatScreen } from './chatScreen.ts'
import { openDateRange } from './dateRange.ts'
import { history } from './history.ts'
import type { ChartAlerts } from './types.ts'
import { variables } from './variables.ts'

/** The tab on which the user asks for figures. With several of them, the functions mean the one shown last. */
export const chartTab = {
  createChartPanel(_name: string, title: string, tab?: Tab): Panel {
    dateFieldForm.pattern = 'MMM DD, YYYY'
    return openTabScreen(new ChatScreen(title, { tab }), { isMainTab: true })
  },

  onSendCommand_Chart(): void {
    void ChatScreen.last?.send()
  },

  showResponse(): void {
    ChatScreen.last?.draw()
  },

  clearMessageHistory(): void {
    history.clear()
    ChatScreen.last?.draw()
  },

  onClearChartMessages(): void {
    chartTab.clearMessageHistory()
  },

  onSelectDate(): void {
    openDateRange()
  },

  chat_sendFeedback(isGood: boolean): void {
    void ChatScreen.last?.rate(isGood)
  },

  /** The buttons of its title bar. */
  buttons(): Item[] {
    const titleButton = (text: string, handler: () => void) =>
      button.createHeaderConfig({ text, handler, cls: 'btn_clear_chart_history' })
    return [
      titleButton('Clear', () => chartTab.onClearChartMessages()),
      { xtype: 'spacer' },
      titleButton('Select Date', () => chartTab.onSelectDate()),
    ]
  },

  /** Puts a suggested question and its day into the chart tab. The user sends it. */
  takeOver({ command, date }: ChartAlerts): void {
    if (!navigate.changeToTabType('chart') || !ChatScreen.last) {
      alerts.alertSorry('There is no tab to ask this in.')
      return
    }
    const [year, month, day] = String(date).split('-').map(Number)
    // Databases write "0000-00-00" where there is none.
    if (year && month && day) {
      for (const end of [variables.start_date_chart, variables.end_date_chart]) {
        end?.setFullYear(year, month - 1, day)
      }
    }
    ChatScreen.last.propose(command)
  },
}
