import { classes } from './classes.ts'
import type { Component } from './component.ts'

/**
 * The page's stack: what opens later lies above what opened before. Floating panels lie above all full-screen ones, with
 * the page mask right below the one that asked for it.
 */
export const viewport = {
  open(component: Component): void {
    const { el } = component
    if (!el.isConnected) document.body.append(el)
    el.style.zIndex = String(nextLevel(el.classList.contains(classes.floating)))
  },

  /** A level right above everything that is open. */
  topLevel(): number {
    return nextLevel(true)
  },
}

const floatingBase = 50_000
let level = 10

function nextLevel(floating: boolean): number {
  level += 2
  return floating ? floatingBase + level : level
}
