import { html, nothing, render, type TemplateResult } from 'lit-html'
import './records.css'
import type { ViewDataWidget } from './recordList.ts'
import { rowFrom } from './rowTemplate.ts'
import { selections } from './selections.ts'
import type { Row } from './types.ts'

/** What one row of a list shows: its record, and beside it the marks of lists with selectable rows and details. */
export function drawRow(list: ViewDataWidget, row: Row): TemplateResult {
  const { options } = list
  const { isSelectable, hasDetails } = selections.kindOf(options)
  const content = options.row?.(row) ?? rowFrom(list.template, row)
  return html`${isSelectable ? selectMark(list, row) : nothing}
    <div class="view_listitem">${content}</div>
    ${hasDetails ? infoMark(isSelectable) : nothing}`
}

export function rowClass(list: ViewDataWidget, row: Row): string {
  const { isSelectable, hasDetails } = selections.kindOf(list.options)
  const columns = isSelectable || hasDetails ? 'viewdata-columns' : ''
  return selections.isPicked(list, row) ? `${columns} viewdata-item-selected` : columns
}

/** The same as text, for those who show a picked row elsewhere. */
export function htmlOf(list: ViewDataWidget, row: Row): string {
  const holder = document.createElement('div')
  render(drawRow(list, row), holder)
  return new XMLSerializer().serializeToString(holder)
}

/** The whole row picks, unless it opens details: then there is a button for it, over the start of the row. */
function selectMark(list: ViewDataWidget, row: Row): TemplateResult {
  const isPicked = selections.isPicked(list, row)
  const { hasDetails } = selections.kindOf(list.options)
  return html`<div class="viewdata-selectbutton-holder">
    <span
      class="viewdata-selectbutton"
      role=${isPicked && !hasDetails ? 'img' : nothing}
      aria-label=${isPicked && !hasDetails ? 'Selected' : nothing}
    ></span>
    ${
      hasDetails
        ? html`<button
            type="button"
            class="viewdata-selectbutton-area"
            aria-label="Select"
            aria-pressed=${isPicked}
            @click=${() => list.toggle(list.entryOf(row))}
          ></button>`
        : nothing
    }
  </div>`
}

function infoMark(isSelectable: boolean): TemplateResult {
  const look = isSelectable ? 'viewdata-infobutton-info' : 'viewdata-infobutton-arrow'
  return html`<div class="viewdata-infobutton-holder"><span class="viewdata-infobutton ${look}"></span></div>`
}
