import { allPanels, classes } from '../screen/index.ts'
import { link, type MailOptions } from './link.ts'
import { prices } from '../core/prices.ts'
import { simulatorWarning } from './simulator.ts'
import { state } from '../core/state.ts'
import { rewriteLinks, webPageOf } from '../ui/links.ts'

const milliseconds = new Map([
  ['second', 1000],
  ['minute', 60_000],
  ['hour', 3_600_000],
])

/** Small functions that screens, content and old patches call by name. */
export const helpers = {
  /** For old patches and rules that name it: "2013-12-25" as "25/12/2013". Screens use `localTime.getDate`. */
  dayFirst(date?: string | null): string {
    if (!date) return ''
    const [year, month = '', day = ''] = date.split(date.charAt(4))
    return `${prices.zeroPadding(day)}/${prices.zeroPadding(month)}/${year}`
  },

  /** "25/12/2013" as "2013-12-25". */
  yearFirst(date?: string | null, separator = '-'): string {
    if (!date) return ''
    const [day = '', month = '', year] = date.split(date.charAt(2))
    return [year, prices.zeroPadding(month), prices.zeroPadding(day)].join(separator)
  },

  /** A time moved by a shift like "+1 day" or "-2 month"; 0 when it holds none. 30 February is a day in March. */
  modifyTime(shift: string, start: number): number {
    const [, count, unit = ''] = /([+-]\d+) ([A-Za-z]+)/.exec(shift) ?? []
    if (count === undefined) return 0
    const amount = Number(count)
    const fixed = milliseconds.get(unit)
    if (fixed) return start + amount * fixed
    const date = new Date(start)
    if (unit === 'day') date.setDate(date.getDate() + amount)
    else if (unit === 'month') date.setMonth(date.getMonth() + amount)
    else if (unit === 'year') date.setFullYear(date.getFullYear() + amount)
    return date.getTime()
  },

  /** A tab title as part of a class name or an element id. */
  titleAsId(title: string): string {
    return title
      .replace(/[ .\-&',/]/g, '')
      .replaceAll('{}', '')
      .replace(/\{+\}/g, '')
  },

  /** Only the ASCII letters and digits. */
  lettersAndDigits<T extends string | null | undefined>(text: T): T | string {
    return text ? text.replace(/[^A-Za-z0-9]/g, '') : text
  },

  /** The icon class of a message box: "successIco" for "images/success.png". */
  getIconClsByPath(options?: { type?: string; path?: string } | null): string {
    if (options?.type !== 'forMessageBox' || !options.path) return ''
    const file = options.path.slice(options.path.lastIndexOf('/') + 1)
    return `${file.replace(/\.[^.]*$/, '')}Ico`
  },

  /** For old patches: lets links to web pages call the in-app browser. On the player's page, all of them open in it. */
  linkConvert(html: string): string {
    return rewriteLinks(html, (address) => {
      const page = webPageOf(address)
      return page && `openChildBrowser(${JSON.stringify(page)})`
    })
  },

  isTabActive(tabId: string): boolean {
    return state.tabsIDs_in_app.includes(tabId)
  },

  /** Gives the list back: rows take their colours from the app's appearance. */
  ApplyEvenOddStyles<T>(list: T): T {
    return list
  },

  /** The values of a form by field name; a repeated name gives a list. */
  serializeObject(form: HTMLFormElement): Record<string, string | string[]> {
    const values = new Map<string, string | string[]>()
    for (const [name, value] of new FormData(form)) {
      if (typeof value !== 'string') continue
      const before = values.get(name)
      values.set(name, before === undefined ? value : [before, value].flat())
    }
    return Object.fromEntries(values)
  },

  forceLayout_allPanels(): void {
    for (const panel of allPanels()) {
      // Each lays out what is in it.
      if (!panel.parent) panel.layout()
    }
  },

  hideOverlay(): void {
    if (!state.overlay_View) return
    state.overlay_View.hide({ type: 'slide', direction: 'right', duration: 300 })
    for (const gallery of document.querySelectorAll<HTMLElement>('.Gallery')) {
      gallery.classList.remove(classes.hidden)
      gallery.style.removeProperty('display')
    }
  },

  mailToCheckIfSimBrowser(options?: MailOptions): void {
    link.mailto(options)
  },

  /** True in the preview simulator, which can't do what only a phone can: the caller stops. */
  simulatorWarning(callback?: () => void): boolean {
    return simulatorWarning.show({ callback })
  },
}
