import { classes } from './classes.ts'

/**
 * Notes which row stands at the top of a scrolled list. The function that it gives brings that one back there after the rows
 * were drawn anew: browsers only guess the heights of rows that are out of sight.
 */
export function keepPlace(list: HTMLElement, rows: () => readonly HTMLElement[]): () => void {
  const scroller = list.closest<HTMLElement>(`.${classes.scroller}`)
  if (!scroller || scroller.scrollTop <= 0) return () => {}
  const edge = scroller.getBoundingClientRect().top
  const position = firstBelow(rows(), edge)
  const place = rows()[position]?.getBoundingClientRect().top
  const bringBack = () => {
    const row = rows()[position]
    // Somebody may have gone back to the start meanwhile.
    if (row && place !== undefined && scroller.scrollTop > 0) {
      scroller.scrollTop += row.getBoundingClientRect().top - place
    }
  }
  return () => {
    bringBack()
    // The rows that have come into sight get their heights in the next frames.
    requestAnimationFrame(() => {
      bringBack()
      requestAnimationFrame(bringBack)
    })
  }
}

/** The position of the row that stands at the top of the screen. */
export function firstInSight(list: HTMLElement, rows: readonly HTMLElement[]): number {
  const scroller = list.closest<HTMLElement>(`.${classes.scroller}`)
  return scroller ? firstBelow(rows, scroller.getBoundingClientRect().top) : 0
}

/** The first row that ends below the edge. There may be thousands. */
function firstBelow(rows: readonly HTMLElement[], edge: number): number {
  let [first, end] = [0, rows.length]
  while (first < end) {
    const middle = (first + end) >> 1
    if ((rows[middle]?.getBoundingClientRect().bottom ?? 0) > edge) end = middle
    else first = middle + 1
  }
  return first
}
