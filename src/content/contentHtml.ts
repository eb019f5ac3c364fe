import { helpers } from '../services/helpers.ts'
import { readJson } from '../core/json.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import type { TabList } from '../core/types.ts'
import { rewriteLinks } from '../ui/links.ts'

const audioLink = /(javascript:\s*playAudioByURL\((?:'[^'\n]*'|[^)'\n])*)\)/gi

/** The tab list whose pages have their links: a new download brings a new one. */
let converted: TabList | undefined

/** Makes links in the owner's HTML work inside the player. */
export const contentHtml = {
  /** Mail links go through the player, and audio buttons tell which of them was tapped. */
  prepare(html: string): string {
    const withMailLinks = rewriteLinks(html, (address) => {
      const [, email] = /^mailto:(.*)/is.exec(address) ?? []
      return email !== undefined && `vl.link.mailto({email:${JSON.stringify(email)}})`
    })
    return withMailLinks.replace(audioLink, '$1,this)')
  },

  /** Lets web links in all pages open in the in-app browser. The native shell of Apple's phones sees to that itself. */
  convertWebLinks(): void {
    if (platformInfo.isNative(platformInfo.IOS)) return
    const list = state.json_Tab_buf
    if (!list || list === converted) return
    converted = list
    for (const tab of list.tabs) {
      const { tab_blob: blob } = tab
      if (typeof blob === 'string' && !isData(blob)) tab.tab_blob = helpers.linkConvert(blob)
    }
  },
}

/** Payloads of other tab types: the JSON text of a form, a list of records. */
function isData(text: string): boolean {
  return /^\s*[[{]/.test(text) && readJson(text) !== null
}
