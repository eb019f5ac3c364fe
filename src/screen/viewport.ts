import { classes } from './classes.ts'
import type { Component } from './component.ts'
import { noteChange } from './secondTaps.ts'

/**
 * The page's stack: what opens later lies above what opened before. Floating panels lie above all full-screen ones, with
 * the page mask right below the one that asked for it.
 */
export const viewport = {
  open(component: Component): void {
    const { el } = component
    if (!el.isConnected) document.body.append(el)
    const isFloating = el.classList.contains(classes.floating)
    el.style.zIndex = String(component.config.ground ? 1 : nextLevel(isFloating))
    opened.add(component)
    // A component that is there already has been raised.
    if (component.shown) viewport.settle()
  },

  /** Keeps keys and screen readers off what lies below a full-screen or modal panel. */
  settle(): void {
    noteChange()
    let isCovered = false
    let isBarFree = true
    for (const component of [...opened].sort((a, b) => level(b) - level(a))) {
      const { el, shown } = component
      if (!shown) continue
      component.setCovered(isCovered, isBarFree)
      const isModal = el.getAttribute('aria-modal') === 'true'
      if (!isModal && !el.classList.contains(classes.fullscreen)) continue
      isCovered = true
      if (isModal || !(Number.parseFloat(el.style.bottom) > 0)) isBarFree = false
    }
    for (const component of opened) if (!component.shown) opened.delete(component)
  },

  /** A level right above everything that is open. */
  topLevel(): number {
    return nextLevel(true)
  },
}

const opened = new Set<Component>()
const floatingBase = 50_000
let lastLevel = 10

function level({ el }: Component): number {
  return Number(el.style.zIndex)
}

function nextLevel(floating: boolean): number {
  lastLevel += 2
  return floating ? floatingBase + lastLevel : lastLevel
}
