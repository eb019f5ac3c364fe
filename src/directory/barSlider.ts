/** Time between two steps, in ms, and before the first. */
const period = 5000
/** How near before an item the bar may rest, in CSS pixels. */
const tolerance = 4

/** Moves a bar of items by itself, page by page to its end and back again. */
export class BarSlider {
  private readonly bar: HTMLElement
  private isForward = true
  private isStopped = false
  private timer: ReturnType<typeof setInterval> | undefined

  constructor(bar: HTMLElement) {
    this.bar = bar
  }

  start(): void {
    if (this.isStopped) throw new Error('The bar has been stopped')
    this.pause()
    this.timer = setInterval(() => this.step(), period)
  }

  pause(): void {
    clearInterval(this.timer)
  }

  /** For good. */
  stop(): void {
    this.pause()
    this.isStopped = true
  }

  /** After a drag: lets the bar begin with a whole item. */
  settle(): void {
    const starts = [...this.bar.querySelectorAll<HTMLElement>('.fake')].map((item) => item.offsetLeft)
    const position = this.bar.scrollLeft
    const start = nearestStart(position, starts)
    if (start !== undefined && start !== position) this.scrollTo(start)
  }

  private step(): void {
    const { scrollLeft: position, clientWidth: width } = this.bar
    const left = wayToEnd(this.bar)
    if (this.isForward ? left === 0 : position <= 0) this.isForward = !this.isForward
    this.scrollTo(this.isForward ? position + Math.min(width, left) : Math.max(0, position - width))
  }

  private scrollTo(left: number): void {
    this.bar.scrollTo({ left, behavior: 'smooth' })
  }
}

export type ScrolledBar = Pick<Element, 'scrollLeft' | 'clientWidth' | 'scrollWidth'>

/** Browsers round the widths of a bar and not its position: at its end up to two pixels seem to be left. */
export function wayToEnd({ scrollLeft, clientWidth, scrollWidth }: ScrolledBar): number {
  const left = scrollWidth - scrollLeft - clientWidth
  return left < 2 ? 0 : left
}

/** The start of the item that is nearest to a position; undefined when the position is good as it is. */
export function nearestStart(position: number, starts: readonly number[]): number | undefined {
  const isGood = starts.some((start) => position <= start && position >= start - tolerance)
  if (isGood) return undefined
  const distance = (start: number) => Math.abs(start - position)
  return starts.reduce<number | undefined>(
    (best, start) => (best === undefined || distance(start) <= distance(best) ? start : best),
    undefined,
  )
}
