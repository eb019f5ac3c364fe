import { helpers } from '../services/helpers.ts'
import { readJson } from '../core/json.ts'
import { state } from '../core/state.ts'
import type { TabList } from '../core/types.ts'

const mailLink = /(\shref\s*=\s*)(["'])mailto:([^"'\n]*)["']/i
const audioLink = /(javascript:\s*playAudioByURL\((?:'[^'\n]*'|[^)'\n])*)\)/gi

/** The tab list whose pages have their links: a new download brings a new one. */
let converted: TabList | undefined

/** Makes links in the owner's HTML work inside the player. */
export const contentHtml = {
  /** Mail links go through the player, and audio buttons tell which of them was tapped. */
  _blob_getHtmlForDisplay(html: string): string {
    return html.replace(/<a\b[^>\n]*>/gi, playerMailLink).replace(audioLink, '$1,this)')
  },

  /** Lets web links in all pages open in the in-app browser. On Apple's phones the shell sees to that itself. */
  replaceItunesLinks(): void {
    if (/iphone|ipad|ipod/i.test(navigator.userAgent)) return
    const list = state.json_Tab_buf
    if (!list || list === converted) return
    converted = list
    for (const tab of list.tabs) {
      const { tab_blob: blob } = tab
      if (typeof blob === 'string' && !isData(blob)) tab.tab_blob = helpers.linkConvert(blob)
    }
  },
}

function playerMailLink(tag: string): string {
  if (!mailLink.test(tag)) return tag
  return (
    tag
      .replace(mailLink, (_, attribute: string, _quote, address: string) => {
        return `${attribute}"javascript:vl.link.mailto({email:'${asScriptText(address)}'})"`
      })
      // A new window would know nothing of the player.
      .replace(/\starget\s*=\s*(["']?)[\w-]*\1/i, '')
  )
}

/** The browser decodes a script link before it runs: what it decodes must neither change nor end the text. */
function asScriptText(address: string): string {
  return address.replace(/\\|&(?:#0*39|#x0*27|apos);/gi, '\\$&').replaceAll('%', '%25')
}

/** Payloads of other tab types: the JSON text of a form, a list of records. */
function isData(text: string): boolean {
  return /^\s*[[{]/.test(text) && readJson(text) !== null
}
