import { classes } from './classes.ts'

const distanceToRefresh = 60

/** A pull at the top of a list shows a turning ring above it until `done` is called. */
export function addPullToRefresh(element: HTMLElement, onPull: (done: () => void) => void): void {
  element.classList.add('x-pullable')
  const control = document.createElement('div')
  control.className = 'x-pull'
  control.setAttribute('role', 'status')
  control.setAttribute('aria-label', 'Refreshing')
  control.hidden = true
  let startY: number | undefined
  let busy = false

  const setHeight = (height: number) => {
    control.style.height = `${height}px`
    control.hidden = height === 0
    control.dataset.state = busy ? 'loading' : height < distanceToRefresh ? 'pulled' : 'ready'
  }
  const atTop = () => (element.closest(`.${classes.scroller}`)?.scrollTop ?? 0) <= 0

  element.addEventListener(
    'touchstart',
    (event) => {
      startY = !busy && atTop() ? event.touches[0]?.clientY : undefined
    },
    { passive: true },
  )
  element.addEventListener(
    'touchmove',
    (event) => {
      const y = event.touches[0]?.clientY
      if (startY === undefined || y === undefined) return
      const pulled = Math.max(0, (y - startY) / 2)
      if (pulled > 0 && atTop() && event.cancelable) event.preventDefault()
      if (!control.isConnected) element.prepend(control)
      setHeight(Math.min(pulled, distanceToRefresh * 1.5))
    },
    { passive: false },
  )
  const release = () => {
    if (startY === undefined) return
    startY = undefined
    if (control.offsetHeight < distanceToRefresh) {
      setHeight(0)
      return
    }
    busy = true
    setHeight(distanceToRefresh)
    onPull(() => {
      busy = false
      setHeight(0)
    })
  }
  element.addEventListener('touchend', release)
  element.addEventListener('touchcancel', release)
}
