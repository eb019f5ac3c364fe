import { classes, type Panel } from '../screen/index.ts'
import { dispatch } from './dispatch.ts'

const typed = 'input:not([type=checkbox], [type=radio], [type=range], [readonly]), textarea'
const phonesWithoutRoom = /iPhone|iPad|iPod/

/** Makes room while somebody types in a panel. The browser itself keeps the field in sight when the keyboard comes. */
export function makeRoomForTyping({ el }: Panel): void {
  const showTabBar = (isVisible: boolean) => {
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
