import { classes, type Panel } from '../screen/index.ts'
import { dispatch } from './dispatch.ts'

const typed = 'input:not([type=checkbox], [type=radio], [type=range], [readonly]), textarea'
const phonesWithoutRoom = /iPhone|iPad|iPod/

/** Makes room while somebody types in a panel. The browser itself keeps the field in sight when the keyboard comes. */
export function makeRoomForTyping({ el }: Panel): void {
  const bars = el.querySelectorAll('.content_footer_bar_plus')
  const showTabBar = (isVisible: boolean) => {
    // Above the keyboard there is no home indicator to keep free.
    for (const bar of bars) bar.classList.toggle('content_footer_bar_plus', isVisible)
    if (!phonesWithoutRoom.test(navigator.userAgent)) return
    dispatch.tabBarVisible(isVisible)
    // A page takes the room that it leaves to the bar.
    el.closest(`.${classes.fullscreen}`)?.classList.toggle('keyboard_open', !isVisible)
  }
  el.addEventListener('focusin', ({ target }) => {
    if (isTyped(target)) showTabBar(false)
  })
  el.addEventListener('focusout', ({ target }) => {
    if (!isTyped(target)) return
    // A tap takes the focus first: the button above the bar must not slip away from under the finger.
    setTimeout(() => {
      if (!isTyped(document.activeElement)) showTabBar(true)
    })
  })
}

function isTyped(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches(typed)
}
