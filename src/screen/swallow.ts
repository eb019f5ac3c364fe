/** Ends a tap or key here: nothing behind this listener hears of it. */
export function swallow(event: Event): void {
  event.preventDefault()
  event.stopImmediatePropagation()
}
