import { html, nothing, type TemplateResult } from 'lit-html'

export interface Figure {
  label: string
  value: string | number
}

/** The colour of a slice. Neighbours are far from each other on the colour wheel. */
export function colourOf(position: number): string {
  return `hsl(${Math.round(200 + position * 137.5) % 360}, 60%, 48%)`
}

/** The figures of a chart in words. With the colours of its slices, they are its legend. */
export function figuresTable(caption: string, figures: readonly Figure[], isLegend: boolean): TemplateResult {
  const colour = (position: number) =>
    isLegend ? html`<span class="chart_colour" style="background: ${colourOf(position)}"></span>` : nothing
  const table = html`<table class="chart_figures">
    <caption class="chart_unseen">
      ${caption}
    </caption>
    ${figures.map(
      ({ label, value }, position) =>
        html`<tr>
          <th scope="row">${colour(position)}${label}</th>
          <td>${value}</td>
        </tr>`,
    )}
  </table>`
  // A table can't be made smaller than its rows: unseen, it would still let the page scroll into nothing.
  return isLegend ? table : html`<div class="chart_unseen">${table}</div>`
}
