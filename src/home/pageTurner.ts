import { reducedMotion } from '../screen/animation.ts'
import type { Carousel } from '../screen/carousel.ts'

/**
 * Turns the pages of a carousel by itself, for as long as it lives. A finger or the keyboard's focus on it stops that until
 * a full interval after either has gone, and who wants no motion turns them by hand. At the end it goes back page by page,
 * starts again with the first ("reset"), or rests ("stop").
 */
export function turnPages(carousel: Carousel, interval: number, atEnd: string | null): void {
  if (reducedMotion()) return
  let timer: ReturnType<typeof setTimeout> | undefined
  let step = 1
  const stop = () => clearTimeout(timer)
  const start = () => {
    stop()
    timer = setTimeout(turn, interval)
  }
  const turn = () => {
    const page = carousel.getActiveIndex()
    const isAtEnd = step > 0 ? page >= carousel.items.length - 1 : page === 0
    if (isAtEnd && atEnd === 'stop') return
    if (isAtEnd && atEnd === 'reset') carousel.setActiveItem(0, 'fade')
    else {
      if (isAtEnd) step = -step
      carousel.setActiveItem(page + step, 'slide')
    }
    start()
  }
  carousel.el.addEventListener('focus', () => {
    // A tap gives it the focus, too.
    if (carousel.el.matches(':focus-visible')) stop()
  })
  carousel.el.addEventListener('blur', start)
  carousel.on('dragstart', stop).on('dragend', start).on('destroy', stop)
  start()
}
