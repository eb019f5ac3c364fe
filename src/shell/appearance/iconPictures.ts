import type { Tab } from '../../core/types.ts'

/** The first pause in ms before icons are asked for again. Each one after it is twice as long. */
const firstPause = 5000

/** The sheet that shows the icons. */
let sheet: HTMLStyleElement | undefined
const asked = new Set<string>()
const failed = new Map<string, Tab>()
let pause = firstPause
let timer: ReturnType<typeof setTimeout> | undefined

/** The pictures of tabs' icons. A browser never asks again for one that a style sheet names and that has failed. */
export const iconPictures = {
  shownBy(style: HTMLStyleElement): void {
    sheet = style
  },

  /** Fetches the icons of these tabs before the browser does, which is only when it draws them. */
  fetch(tabs: readonly Tab[]): void {
    for (const tab of tabs) {
      if (!tab.useIcon || asked.has(tab.useIcon)) continue
      asked.add(tab.useIcon)
      load(tab)
    }
  },
}

function load(tab: Tab): void {
  const { useIcon = '', icon_mask } = tab
  const picture = new Image()
  // Shapes are asked for in this way by the style: in another one, each would load twice.
  if (String(icon_mask ?? 1) === '1') picture.crossOrigin = ''
  picture.onload = () => {
    if (failed.delete(useIcon)) drawAgain()
  }
  picture.onerror = () => {
    if (failed.size === 0) window.addEventListener('online', askAgain)
    failed.set(useIcon, tab)
    timer ??= setTimeout(askAgain, pause)
  }
  picture.src = useIcon
}

function askAgain(event?: Event): void {
  pause = event ? firstPause : pause * 2
  clearTimeout(timer)
  timer = undefined
  for (const tab of failed.values()) load(tab)
}

/** The same styles, read anew, bring the browser to look for the pictures again. */
function drawAgain(): void {
  if (sheet) sheet.textContent = `${sheet.textContent} `
  for (const row of document.querySelectorAll('.bridge_tab_item_img')) {
    row.setAttribute('style', `${row.getAttribute('style')} `)
  }
}
