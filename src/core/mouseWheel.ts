import { platformInfo } from './platformInfo.ts'

/** Both names of the event; the second one counts lines, downwards. */
interface WheelLike extends Event {
  wheelDelta?: number
  detail?: number
}

/** Lets the wheel move the app's lists, and not the builder's page around the preview. */
export const mouseWheelScroll = {
  init(): void {
    if (platformInfo.isNative()) return
    for (const name of ['mousewheel', 'DOMMouseScroll']) {
      document.addEventListener(name, (event) => mouseWheelScroll.mouseWheelHandler(event), {
        passive: false,
      })
    }
  },

  mouseWheelHandler(event: WheelLike): void {
    event.preventDefault()
    const distance = event.detail ? event.detail * -120 : (event.wheelDelta ?? 0)
    let element = event.target instanceof Element ? event.target : null
    while (element && element !== document.body && !scrolls(element)) element = element.parentElement
    if (element && element !== document.body) element.scrollTop -= distance / 2
  },
}

function scrolls(element: Element): boolean {
  return (
    element.scrollHeight > element.clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY)
  )
}
