import type { Panel } from '../screen/index.ts'
import { dispatch } from '../shell/dispatch.ts'
import { grow } from './layout.ts'

const typed = 'input:not([type=checkbox], [type=radio], [type=range]), textarea'
const phonesWithTightKeyboards = /iPhone|iPad|iPod/

/** Makes room while somebody types in a form, and keeps the field in sight when the keyboard takes its place. */
export function makeRoomForTyping({ el }: Panel, hidesTabBar: boolean): void {
  const showTabBar = (isVisible: boolean) => {
    if (hidesTabBar) dispatch.tabBarVisible(isVisible, phonesWithTightKeyboards)
  }
  const keepInSight = () => document.activeElement?.scrollIntoView({ block: 'nearest' })
  el.addEventListener('focusin', ({ target }) => {
    if (!isTyped(target)) return
    showTabBar(false)
    window.addEventListener('resize', keepInSight)
  })
  el.addEventListener('focusout', ({ target, relatedTarget }) => {
    if (!isTyped(target)) return
    window.removeEventListener('resize', keepInSight)
    if (!isTyped(relatedTarget)) showTabBar(true)
  })
  el.addEventListener('input', ({ target }) => {
    if (target instanceof HTMLTextAreaElement) grow(target)
  })
}

function isTyped(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches(typed)
}
