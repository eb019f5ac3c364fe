import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import type { Description } from '../../screen/create.ts'
import type { Component } from '../../screen/component.ts'
import { handlerOf } from '../../screen/events.ts'
import type { PanelConfig } from '../../screen/panel.ts'
import { cssUrl } from '../../ui/cssUrl.ts'
import { on } from './css.ts'

type Background = Pick<Tab, 'bg'>

/** Backgrounds that single tabs bring. */
export const backgrounds = {
  /** Gives the panel's body the tab's colour or picture at each showing. */
  setTabBackgroundColor(tab: Background | undefined, panel: PanelConfig, bodySelector?: unknown): void {
    const bg = tab?.bg
    if (!bg) return
    const body = typeof bodySelector === 'string' ? bodySelector : on.panelBody
    const earlier = handlerOf(panel.listeners?.show) as ((shown: Component) => unknown) | undefined
    const show = (shown: Component) => {
      const element = shown.el.querySelector<HTMLElement>(body)
      if (element) element.style.cssText += backgroundOf(bg)
      earlier?.(shown)
    }
    panel.listeners = { ...panel.listeners, show }
  },

  /** Gives the panel itself the page's colour, or the tab's colour or picture. */
  panel_applyBgStyle(panel: PanelConfig, tab: Background | undefined): void {
    const bg = tab?.bg ?? ''
    const style: Record<string, string> = typeof panel.style === 'object' ? panel.style : {}
    style['background-color'] = bg.startsWith('#') ? bg : (state.json_AppearanceInfo?.page_colour ?? '')
    if (/^https?:\/\//.test(bg)) {
      style['background-image'] = cssUrl(bg)
      style['background-size'] = 'cover'
    }
    panel.style = style
  },
}

function backgroundOf(bg: string): string {
  if (bg.startsWith('#')) return `background-color: ${bg} !important;`
  const { page_colour = '' } = state.json_AppearanceInfo ?? {}
  return (
    `background-color: ${page_colour} !important; background-image: ${cssUrl(bg)} !important; ` +
    'background-size: cover; background-position: 50%;'
  )
}

/** Strips under the content of some tabs. */
export const lowerPanels = {
  createLowerImagePanel({ imageUrl = '', height = 67, cls = '' } = {}): Description {
    return {
      xtype: 'component',
      cls: `vl-tab-lower-image-panel vl-tab-lower-panel ${cls}`,
      style: `background-image: ${cssUrl(imageUrl)}`,
      width: '100%',
      height,
    }
  },
}

/** The bar below the content of a tab: with its own picture, else with the app's. */
export function lowerStrip({ lower_panel_image: imageUrl }: Partial<Tab> = {}): Description[] {
  const strip =
    typeof imageUrl === 'string' && imageUrl
      ? lowerPanels.createLowerImagePanel({ imageUrl })
      : (state.component_logo as Description | undefined)
  return strip ? [{ ...strip, dock: 'bottom' }] : []
}
