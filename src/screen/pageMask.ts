import { render, type TemplateResult } from 'lit-html'
import { animate } from './animation.ts'
import { classes } from './classes.ts'
import type { Component } from './component.ts'
import { viewport } from './viewport.ts'

/**
 * The page has one mask. Loading messages, message boxes, modal panels and sheets share it: showing replaces it, and any
 * hide removes it, whoever put it up. Without the mask the page below a modal panel can be used again.
 */
export const pageMask = {
  /** Covers everything, with a message in the middle. */
  show(message: TemplateResult | string = '', cls = ''): void {
    cover(viewport.topLevel(), message)
    mask.className = `${classes.mask} x-mask-message ${cls}`
  },

  /** Covers the page below a floating panel, which is modal from then on. */
  showBelow(panel: Component, onTap: () => void): void {
    modalPanels.delete(panel)
    modalPanels.set(panel, onTap)
    panel.el.setAttribute('aria-modal', 'true')
    coverBelow(panel, onTap)
    viewport.settle()
  },

  /** The mask of a panel that closes goes back to the modal panel below it, if there is one. */
  leave(panel: Component): void {
    modalPanels.delete(panel)
    if (modalPanels.size === 0) fadeOut()
    pageMask.giveBack()
  },

  /** Ends a message, or a panel, above the modal panels: the topmost of them gets the mask again. */
  giveBack(): void {
    const below = [...modalPanels].at(-1)
    if (below) coverBelow(...below)
    else pageMask.hide()
  },

  hide(): void {
    mask.remove()
    if (modalPanels.size === 0) return
    for (const { el } of modalPanels.keys()) el.removeAttribute('aria-modal')
    modalPanels.clear()
    viewport.settle()
  },

  isVisible(): boolean {
    return mask.isConnected
  },
}

const mask = document.createElement('div')

/** The open panels that the page is masked for, with what a tap beside them does. The topmost comes last. */
const modalPanels = new Map<Component, () => void>()

function coverBelow(panel: Component, onTap: () => void): void {
  cover(Number(panel.el.style.zIndex) - 1)
  mask.className = classes.mask
  mask.onclick = onTap
}

/** The page can be used at once; only its shade takes a moment to go, like the panel that closes. */
function fadeOut(): void {
  if (!mask.isConnected) return
  const shade = document.createElement('div')
  shade.className = 'x-mask-shade'
  shade.style.zIndex = mask.style.zIndex
  document.body.append(shade)
  animate(shade, 'out', { type: 'fade' }, () => shade.remove())
}

function cover(level: number, message: TemplateResult | string = ''): void {
  mask.style.zIndex = String(level)
  mask.onclick = null
  render(message, mask)
  if (!mask.isConnected) document.body.append(mask)
}
