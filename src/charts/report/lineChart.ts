import { pointsOf } from '../service.ts'
import type { ChartAnswer } from '../types.ts'
import { labelsOf, wholeNumber } from './chartData.ts'
import { ChartPicture } from './chartPicture.ts'

const ground = '#8be9f8'
const outline = '#2296ab'

/** Columns, an area or a line. `onTap` gets the position of the point next to the finger. */
export function lineChart(
  answer: ChartAnswer & { start_date: Date },
  onTap: (position: number) => void,
): ChartPicture {
  const { chart_type, chart_title = '', chart_color, chart_text_color, start_date } = answer
  const points = pointsOf(answer)
  return new ChartPicture(chart_title, {
    type: chart_type === 'bargraph' ? 'bar' : 'line',
    data: {
      labels: labelsOf(points, start_date),
      datasets: [
        {
          data: points.map(wholeNumber),
          backgroundColor: ground,
          borderColor: outline,
          borderWidth: 2,
          fill: chart_type === 'areagraph',
          pointBackgroundColor: chart_color || outline,
          pointBorderColor: chart_color || outline,
          pointRadius: 3,
          pointHoverRadius: 10,
        },
      ],
    },
    options: {
      maintainAspectRatio: false,
      interaction: { mode: 'index', intersect: false },
      onClick: (_event, [element]) => element && onTap(element.index),
      scales: {
        // A single point stands in the middle.
        x: {
          offset: chart_type === 'bargraph' || points.length === 1,
          grid: { display: false },
          ticks: { color: chart_text_color || '#333', maxRotation: 0 },
        },
        y: { beginAtZero: true, ticks: { display: false } },
      },
    },
  })
}
