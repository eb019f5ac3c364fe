import { html, svg, type TemplateResult } from 'lit-html'
import { printable } from '../../core/tools/printable.ts'
import { Component, Panel } from '../../screen/index.ts'
import { fetchPart } from '../../ui/fetchScreen.ts'
import { stateView } from '../../ui/stateView.ts'
import { pointsOf } from '../service.ts'
import type { ChartPoint } from '../types.ts'
import { variables } from '../variables.ts'
import { countryNames } from './countryNames.ts'

/** The drawing, and where the country is named that was tapped. */
let place = new Component({})
let popup = new Component({})

/** A map on which a tap on a country shows its figures. All members are on the page, for patches. */
export const worldMap = {
  ScreenWidth: 1200,
  unselected_color: '#515151',
  selected_color: '#999',
  border_color: '#77a',
  /** The country that is selected, and the one before it. */
  currentCountry: '',
  previousCountry: '',
  code_to_name: countryNames,
  GDP: [] as ChartPoint[],
  /** The shapes of each country. */
  svg_borders: {} as Record<string, SVGPathElement[]>,

  createWorldMap(): Panel {
    place = new Component({ cls: 'chart_map_drawing', content: stateView('loading') })
    return new Panel({ cls: 'chart_map', items: [place] })
  },

  /** Draws the countries as soon as their outlines are there. */
  async renderMap(): Promise<void> {
    const target = place
    worldMap.GDP = variables.response ? pointsOf(variables.response) : []
    const load = () => import('virtual:country-outlines')
    const { default: outlines } = await fetchPart(load, (view) => target.setContent(view))
    if (target.destroyed) return
    target.setContent(drawCountries(outlines))
    showMiddle(target.el)
    const groups = [...target.el.querySelectorAll<SVGGElement>('[data-country]')]
    worldMap.svg_borders = Object.fromEntries(
      groups.map((group) => [group.dataset.country, [...group.querySelectorAll('path')]]),
    )
  },

  get_click_handler(country: string): () => void {
    return () => {
      popup.setContent(figuresOf(country))
      worldMap.previousCountry = worldMap.currentCountry
      worldMap.currentCountry = country
      worldMap.redraw()
      worldMap.color_country(country, worldMap.selected_color)
    }
  },

  /** The style sheet lets the colours flow. */
  color_country(country: string, fill: string, outline?: string): void {
    for (const { style } of worldMap.svg_borders[country] ?? []) {
      Object.assign(style, { fill, stroke: outline ?? worldMap.border_color, strokeWidth: '1' })
    }
  },

  removeCurrentDrawings(): void {
    worldMap.color_country(worldMap.previousCountry, worldMap.unselected_color)
  },

  redraw(): void {
    worldMap.removeCurrentDrawings()
  },
}

/** The place in the report where the tapped country is named. */
export function countryPopup(): Component {
  popup = new Component({ cls: 'chart_country', content: 'Tap a country to see its visits.' })
  popup.el.setAttribute('role', 'status')
  return popup
}

function showMiddle({ parentElement: frame }: HTMLElement): void {
  frame?.scrollTo((frame.scrollWidth - frame.clientWidth) / 2, (frame.scrollHeight - frame.clientHeight) / 2)
}

function drawCountries(outlines: Readonly<Record<string, readonly string[]>>): TemplateResult {
  const { ScreenWidth: width, unselected_color, border_color } = worldMap
  const countries = Object.entries(outlines).map(
    ([country, shapes]) =>
      svg`<g data-country=${country} @click=${worldMap.get_click_handler(country)}>
        ${shapes.map((shape) => svg`<path d=${shape} />`)}
      </g>`,
  )
  return html`<svg
    role="img"
    aria-label="World map"
    viewBox="0 0 1200 800"
    width=${width}
    height=${(width / 3) * 2}
    fill=${unselected_color}
    stroke=${border_color}
  >
    ${countries}
  </svg>`
}

/** The service may have lost the letters of a name that are not on an English keyboard. */
function figuresOf(country: string): TemplateResult {
  const name = worldMap.code_to_name[country] ?? ''
  const spellings = [name, printable.removeInvalidChar(name)]
  const visits = worldMap.GDP.filter(({ label }) => spellings.includes(label))
  return html`<b>${name}</b>${visits.map(({ value }) => html`<div>Visits: ${value}</div>`)}`
}
