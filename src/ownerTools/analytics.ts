import { jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { Button, Component, Panel, type Item } from '../screen/index.ts'
import { openTabScreen, TabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { DateField, dayText } from '../ui/dateFields.ts'
import { stateView } from '../ui/stateView.ts'
import { chartData } from './chartData.ts'
import { lineChart } from './lineChart.ts'
import { administeredApp } from './ownerList.ts'

/** The span that the chart shows at first, in days. */
const usualSpan = 14
const firstDay = '2010-01-01'
/** Room for the legend, in pixels. */
const legendHeight = 48
const leastHeight = 280

/** A day in the little room of a bar, as "5-3-2026". */
class ShortDateField extends DateField {
  protected override textOf(day: string): string {
    return day.split('-').map(Number).reverse().join('-')
  }
}

/** How much the owner's app is used, day by day. */
class UserAnalyticsWidget extends TabScreen {
  private readonly start = dayField('start', 'Start Date', usualSpan)
  private readonly end = dayField('end', 'End date', 0)
  private readonly chart = new Component({ cls: 'user_chart_area' })
  private readonly area = new Panel({ scroll: true, items: [this.chart], dockedItems: [this.bar()] })
  /** Counts the requests: only the answer to the last one is drawn. */
  private asked = 0

  constructor(title: string, options: TabScreenOptions) {
    super('user_analytics', 'widgetType', title, options)
  }

  override body(): Item {
    return this.area
  }

  override onShow(): void {
    void this.getChart()
  }

  /** Loads the figures between the two days, and draws them. */
  async getChart(): Promise<void> {
    const asked = ++this.asked
    this.chart.setContent(stateView('loading', { text: 'Loading graph...' }))
    const query = {
      appcode: administeredApp(),
      begin: exportDate(this.start.getValue()),
      end: exportDate(this.end.getValue()),
    }
    const address = `${settings.serviceURL}getAnalytics.php`
    const reply = await request(address, { query, fresh: true, timeout: patience })
    if (asked !== this.asked || this.panel.destroyed) return
    const points = jsonOf(reply)
    if (reply.ended !== 'answer' || points === undefined) {
      this.chart.setContent(stateView('failed', { retry: () => void this.getChart() }))
    } else this.draw(Array.isArray(points) ? points : [])
    if (reply.ended !== 'answer' && this.panel.isVisible()) alerts.alert('Graph', 'No data availible.')
  }

  private draw(points: readonly unknown[]): void {
    if (points.length === 0) {
      this.chart.setContent(stateView('empty', { text: 'No data please check dates' }))
      return
    }
    const { clientWidth, clientHeight } = this.area.body
    const height = Math.max(leastHeight, clientHeight - legendHeight)
    this.chart.setContent(lineChart(chartData(points), clientWidth, height))
  }

  private bar(): Panel {
    const view = new Button(button.createConfig({ text: 'View', handler: () => void this.getChart() }))
    const to = new Component({ id: 'toDateText', content: 'to' })
    return new Panel({
      dock: 'bottom',
      cls: 'footer_bar panel_command user_chart_bar',
      layout: 'hbox',
      items: [this.start, to, this.end, view],
    })
  }
}

export const analytics = {
  UserAnalyticsWidget,

  createUserAnalyticsWidget(title: string, options: TabScreenOptions): Panel {
    return openTabScreen(new analytics.UserAnalyticsWidget(title, options), options)
  },
}

function dayField(name: string, label: string, daysAgo: number): DateField {
  const date = new Date()
  date.setDate(date.getDate() - daysAgo)
  const max = `${new Date().getFullYear()}-12-31`
  const field = new ShortDateField({ name, value: dayText(date), min: firstDay, max })
  field.control.setAttribute('aria-label', label)
  return field
}

/** "2026-3-5" */
function exportDate(day: string): string {
  return day.split('-').map(Number).join('-')
}
