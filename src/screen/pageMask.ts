import { render, type TemplateResult } from 'lit-html'
import { classes } from './classes.ts'
import type { Component } from './component.ts'
import { viewport } from './viewport.ts'

/**
 * The page has one mask. Loading messages, message boxes, modal panels and sheets share it: showing replaces it, and any
 * hide removes it, whoever put it up.
 */
export const pageMask = {
  /** Covers everything, with a message in the middle. */
  show(message: TemplateResult | string = '', cls = ''): void {
    const el = maskElement()
    el.className = `${classes.mask} x-mask-message ${cls}`
    el.style.zIndex = String(viewport.topLevel())
    el.onclick = null
    render(message, el)
    if (!el.isConnected) document.body.append(el)
  },

  /** Covers the page below a floating panel. */
  showBelow(panel: Component, onTap: () => void): void {
    const el = maskElement()
    el.className = classes.mask
    el.style.zIndex = String(Number(panel.el.style.zIndex) - 1)
    render('', el)
    el.onclick = onTap
    if (!el.isConnected) document.body.append(el)
  },

  hide(): void {
    mask?.remove()
  },

  isVisible(): boolean {
    return mask?.isConnected ?? false
  },
}

let mask: HTMLElement | undefined

function maskElement(): HTMLElement {
  mask ??= document.createElement('div')
  return mask
}
