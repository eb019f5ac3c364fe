import { html, nothing, type TemplateResult } from 'lit-html'
import { prices } from '../../core/prices.ts'
import { state } from '../../core/state.ts'
import { toLocalDate } from '../../core/tools/string.ts'
import { Component, Panel } from '../../screen/index.ts'
import { helpers } from '../../services/helpers.ts'
import { openPage, type PageConfig } from '../../shell/page.ts'
import { history } from '../history.ts'
import { pointsOf, readAnswer } from '../service.ts'
import type { ChartAnswer } from '../types.ts'
import { variables } from '../variables.ts'
import { extremes, labelsOf } from './chartData.ts'
import { detailBox, namedValue } from './detailBox.ts'
import { figuresTable, type Figure } from './figures.ts'
import { lineChart } from './lineChart.ts'
import { pieChart } from './pieChart.ts'
import { countryPopup, worldMap } from './worldMap.ts'

type Response = NonNullable<typeof variables.response>

const lineTypes = ['bargraph', 'areagraph', 'linegraph']

/** The page with all that an answer says in figures, and their chart. */
export const report = {
  /** Opens the report of an exchange, by its position in the history. */
  showChartPanel(position: number): void {
    const exchange = history.read()[position]
    const answer = exchange && readAnswer(exchange.reply)
    if (!exchange || !answer?.data) return
    variables.response = {
      ...answer,
      chart_type: answer.chart_type || 'bargraph',
      start_date: toLocalDate(exchange.start),
    }
    if (state.report_panel) state.report_panel.destroy()
    const page = openPage(report.createChartReport(exchange.start, exchange.end))
    state.report_panel = page
    page.on('destroy', () => {
      if (state.report_panel === page) state.report_panel = undefined
    })
    page.body.style.setProperty('background-color', variables.response.chart_background_color || '#fff')
    if (variables.response.chart_type === 'worldmap') void worldMap.renderMap()
  },

  /** The page for `response`. */
  createChartReport(start: string, end: string): PageConfig {
    const response = variables.response as Response
    const isMap = response.chart_type === 'worldmap'
    const chart = report.createChart()
    const totals = new Component({ cls: 'chart_totals', content: drawTotals(response, start, end) })
    const summary = new Panel({ cls: 'chart_summary', items: isMap ? [totals, countryPopup()] : [totals] })
    summary.el.style.setProperty('color', response.chart_text_color || '#333')
    return {
      title: response.chart_total_title ?? response.chart_title ?? '',
      cls: 'chart_report',
      bodyStyle: '',
      items: [summary, ...(chart ? [chart] : []), figures(response)],
    }
  },

  /** The chart for `response`; none for a type that nobody knows. */
  createChart(): Component | undefined {
    const type = variables.response?.chart_type ?? ''
    if (type === 'piechart') return report.createPieChart()
    if (type === 'worldmap') return worldMap.createWorldMap()
    return lineTypes.includes(type) ? report.createLineChart() : undefined
  },

  createPieChart(): Component {
    const response = variables.response as Response
    return pieChart(response, ({ label, value }) => {
      const box = detailBox(response.chart_title ?? '')
      box.setContent(html`${namedValue('Month', label)}${namedValue('Value', value)}`)
      box.show('pop')
    })
  },

  createLineChart(): Component {
    const response = variables.response as Response
    return lineChart(response, (position) => {
      const box = detailBox(response.chart_title ?? '')
      report.updateChartDetailPanel(undefined, figuresIn(response)[position] as Figure, box)
      box.show('pop')
    })
  },

  /** Fills the box about a point. The first value is there for older patches. */
  updateChartDetailPanel(_interaction: unknown, { label, value }: Figure, panel: Panel): void {
    panel.setContent(
      html`<div class="chart_detail_label">${label}</div>
        ${namedValue('Value', value)}`,
    )
  },

  /** "1234567" becomes "1,234,567". */
  insertDecimalPoints(text: string | number): string {
    return String(text).replace(/\B(?=(?:\d{3})+$)/g, ',')
  },
}

function drawTotals(response: ChartAnswer, start: string, end: string): TemplateResult {
  const { high, low } = extremes(pointsOf(response))
  const row = (name: string, value: string | number | undefined) =>
    value === undefined
      ? nothing
      : html`<div>
          <dt>${name}:</dt>
          <dd>${value}</dd>
        </div>`
  return html`
    <div class="chart_total">
      <h2>Total Values</h2>
      <div>${prices.add_thousand_separator(response.chart_total ?? '')}</div>
    </div>
    <dl>
      ${row('Start date', helpers.dayFirst(start))} ${row('End date', helpers.dayFirst(end))}
      ${row('High', high)} ${row('Low', low)}
    </dl>
  `
}

/** The points with the names that they have in the chart. */
function figuresIn(response: Response): Figure[] {
  const points = pointsOf(response)
  const isLine = lineTypes.includes(response.chart_type ?? '')
  const labels = isLine ? labelsOf(points, response.start_date) : points.map(({ label }) => label)
  return points.map(({ value }, position) => ({ label: labels[position] ?? '', value }))
}

function figures(response: Response): Component {
  const isLegend = response.chart_type === 'piechart'
  return new Component({ content: figuresTable(response.chart_title ?? '', figuresIn(response), isLegend) })
}
