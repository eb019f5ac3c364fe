import { html, svg, type TemplateResult } from 'lit-html'
import type { ChartData } from './chartData.ts'

/** Colours that can be told apart on light and dark pages. */
const colours = ['#2f7ed8', '#e07b00', '#2e9e57', '#c0429b', '#8a63d2', '#b58900', '#d9483b', '#1a9aa8']

/** Free room around the lines, in pixels. */
const edge = { top: 12, right: 14, bottom: 84, left: 52 }
/** The least distance between two names below the lines. */
const nameDistance = 18

/** A line for each series over the names, as large as the room that there is. */
export function lineChart(
  { names, series, ticks }: ChartData,
  width: number,
  height: number,
): TemplateResult {
  const right = width - edge.right
  const bottom = height - edge.bottom
  const top = ticks.at(-1) ?? 1
  const x = (position: number) =>
    edge.left + (names.length > 1 ? (position / (names.length - 1)) * (right - edge.left) : 0)
  const y = (value: number) => bottom - (value / top) * (bottom - edge.top)
  const everyNth = Math.ceil((names.length * nameDistance) / (right - edge.left))

  const tick = (value: number) => svg`
    <line class="user_chart_grid" x1=${edge.left} x2=${right} y1=${y(value)} y2=${y(value)} />
    <text text-anchor="end" dominant-baseline="middle" x=${edge.left - 8} y=${y(value)}>${value}</text>`
  const name = (text: string, at: number) =>
    at % everyNth === 0 &&
    svg`<text text-anchor="end" transform="translate(${x(at) + 4} ${bottom + 14}) rotate(300)">${text}</text>`
  const line = ({ values }: ChartData['series'][number], at: number) => svg`<g style="color: ${colourOf(at)}">
    <polyline points=${values.map((value, position) => `${x(position)},${y(value)}`).join(' ')} />
    ${values.map((value, position) => svg`<circle r="3" cx=${x(position)} cy=${y(value)} />`)}
  </g>`

  return html`<figure class="user_chart">
    <figcaption class="user_chart_legend">
      ${series.map((one, at) => html`<span style="--colour: ${colourOf(at)}">${one.name}</span>`)}
    </figcaption>
    <svg width=${width} height=${height} role="img" aria-label=${series.map((one) => one.name).join(', ')}>
      ${ticks.map(tick)} ${names.map(name)} ${series.map(line)}
      <text text-anchor="middle" x=${(edge.left + right) / 2} y=${height - 4}>Dates</text>
    </svg>
  </figure>`
}

function colourOf(position: number): string | undefined {
  return colours[position % colours.length]
}
