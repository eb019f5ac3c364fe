/** What is too long for its place can be reached, and so scrolled, by keyboard. */
export function letKeysScroll(element: HTMLElement | undefined): void {
  if (element && element.scrollHeight > element.clientHeight) element.tabIndex = 0
}
