import { state } from '../../core/state.ts'
import { imageMask } from '../../ui/imageMask.ts'
import { dispatch } from '../dispatch.ts'
import { on } from './css.ts'

const lookAgain = 500

/** Waits for the tab bar and puts icons in the place of its own that a script can paint. */
export function paintTabIcons(): void {
  const buttons = [...document.querySelectorAll(`${on.tabBar}.footer_bar ${on.tab}`)]
  if (buttons.length === 0) {
    setTimeout(paintTabIcons, lookAgain)
    return
  }
  const jobs = buttons.flatMap((button) => {
    const icon = iconOf(button)
    return icon ? [{ button, ...icon }] : []
  })
  setTimeout(() => {
    for (const { button, cls, address } of jobs) {
      button.querySelectorAll(`${on.tabIcon}, .img`).forEach((old) => old.remove())
      // One is shown while the tab is active, the other while it isn't.
      button.prepend(markedIcon(`img active ${cls}`, address), markedIcon(`img ${cls}`, address))
    }
    setTimeout(() => void imageMask.apply({ done: () => setTimeout(unmark, 10) }), 1000)
  }, 10)

  function unmark(): void {
    for (const button of buttons) {
      button.querySelectorAll('.img').forEach((icon) => icon.classList.remove('with-mask'))
    }
  }
}

/** The picture of a tab button; none when it stays as it is. */
function iconOf(button: Element): { cls: string; address: string } | undefined {
  const icon = button.querySelector(`${on.tabIcon}, .img.active`)
  if (!icon) return undefined
  if (icon.classList.contains('more')) {
    // The style sheet has it as a data address.
    const address = /url\("(.*)"\)/.exec(getComputedStyle(icon).getPropertyValue('--icon'))?.[1]
    return address ? { cls: 'more', address } : undefined
  }
  const cls = [...icon.classList].find((name) => name.startsWith('tabIcon'))
  const tab = cls && dispatch.findTabById(state.json_TabInfo?.tabs, cls.slice('tabIcon'.length))
  if (!tab || !tab.useIcon || String(tab.icon_mask ?? 1) !== '1') return undefined
  return { cls, address: tab.useIcon }
}

function markedIcon(cls: string, address: string): HTMLElement {
  const icon = document.createElement('div')
  icon.className = `tab_img with-mask ${cls}`
  icon.style.opacity = '1'
  icon.setAttribute('vl-mask', address)
  return icon
}
