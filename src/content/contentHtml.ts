import { rewriteLinks } from '../ui/links.ts'

const audioLink = /(javascript:\s*playAudioByURL\((?:'[^'\n]*'|[^)'\n])*)\)/gi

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

  /** For old patches, which call it before they show a page: links to web pages open by themselves. */
  replaceItunesLinks(): void {},
}
