import type { Carousel } from '../screen/carousel.ts'

/**
 * Turns the pages of a carousel by itself, for as long as it lives. A finger on it stops that until a full interval after
 * the finger has gone. At the end it goes back page by page, starts again with the first ("reset"), or rests ("stop").
 */
export function turnPages(carousel: Carousel, interval: number, atEnd: string | null): void {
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
  carousel.on('dragstart', stop).on('dragend', start).on('destroy', stop)
  start()
}
