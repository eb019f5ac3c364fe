import type { ChartPicture } from './chartPicture.ts'

interface PieGestures {
  turn: (degrees: number) => void
  tap: (slice: number) => void
  /** The finger rests on a slice. */
  hold: (slice: number) => void
  doubleTap: () => void
}

/** Time in ms after which a finger rests. */
const holdTime = 500
/** A finger that moves less, in pixels, has not moved. */
const leastWay = 8

/** Tells what a finger or a mouse does with a pie. */
export function watchPie(picture: ChartPicture, { turn, tap, hold, doubleTap }: PieGestures): void {
  const { canvas } = picture
  let start: PointerEvent | undefined
  let angle = 0
  let isTurning = false
  let hasRested = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const end = () => {
    clearTimeout(timer)
    start = undefined
  }
  canvas.addEventListener('pointerdown', (event) => {
    start = event
    angle = angleAt(canvas, event)
    isTurning = hasRested = false
    canvas.setPointerCapture(event.pointerId)
    const slice = sliceAt(picture, event)
    timer = setTimeout(() => {
      end()
      if (slice === undefined) return
      hasRested = true
      hold(slice)
    }, holdTime)
  })
  canvas.addEventListener('pointermove', (event) => {
    if (!start) return
    isTurning ||= Math.hypot(event.x - start.x, event.y - start.y) > leastWay
    if (!isTurning) return
    clearTimeout(timer)
    const now = angleAt(canvas, event)
    turn(now - angle)
    angle = now
  })
  canvas.addEventListener('pointerup', (event) => {
    const slice = start && !isTurning ? sliceAt(picture, event) : undefined
    end()
    if (slice !== undefined) tap(slice)
  })
  canvas.addEventListener('dblclick', doubleTap)
  canvas.addEventListener('pointercancel', end)
  picture.on('destroy', end)
  // The tap would close what the rest has opened.
  canvas.addEventListener('touchend', (event) => hasRested && event.preventDefault())
  // A long press would offer to save the picture.
  canvas.addEventListener('contextmenu', (event) => event.preventDefault())
}

function sliceAt({ chart }: ChartPicture, event: Event): number | undefined {
  return chart?.getElementsAtEventForMode(event, 'nearest', { intersect: true }, true)[0]?.index
}

/** In degrees, seen from the middle of the pie. */
function angleAt(canvas: HTMLCanvasElement, { x, y }: PointerEvent): number {
  const { left, top, width, height } = canvas.getBoundingClientRect()
  return (Math.atan2(y - top - height / 2, x - left - width / 2) * 180) / Math.PI
}
