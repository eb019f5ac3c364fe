import type { Component, Panel } from '../screen/index.ts'
import { pageBackground } from '../shell/page.ts'
import type { FormWidget } from './form.ts'

/** Boxes and tiles have their labels elsewhere. */
const labels = '.x-field:not(.x-field-check, .form_tiles) > .x-field-label'

/** Lets the controls of a form begin below each other: all labels get the width of the widest. */
export function alignLabels({ el }: Panel): void {
  el.style.setProperty('--label-width', 'max-content')
  const widths = [...el.querySelectorAll<HTMLElement>(labels)].map(({ offsetWidth }) => offsetWidth)
  const widest = Math.max(0, ...widths)
  // Nothing has a width while the form is out of sight.
  if (widest > 0) el.style.setProperty('--label-width', `${widest + 1}px`)
  else el.style.removeProperty('--label-width')
}

/** Text areas are as high as their text. */
export function growTextAreas({ el }: Component): void {
  for (const area of el.querySelectorAll('textarea')) {
    area.style.height = 'auto'
    // Out of sight it has no height.
    if (area.scrollHeight > 0) area.style.height = `${area.scrollHeight}px`
  }
}

/** Inline style of what lies behind a form: its own colour or picture, else that of its tab. */
export function backgroundOf({ options, tab }: FormWidget): string {
  const bg = options.bgColour || tab?.bg
  if (bg === 'transparent') return 'background: transparent !important'
  return pageBackground({ bg })
}
