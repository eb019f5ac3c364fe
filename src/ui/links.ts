const anchors = /<a(?=[\s/])(?:"[^"]*"|'[^']*'|[^"'>])*>/gi
const attributes = /([^\s"'>/=]+)(?:\s*=\s*("[^"]*"|'[^']*'|[^\s"'>][^\s>]*))?/g

/**
 * Lets links in the owner's HTML run a script in place of going to their address. `callFor` gives the call, or nothing for
 * a link that stays as it is.
 *
 *     rewriteLinks(html, (address) => address.startsWith('tel:') && `dial(${JSON.stringify(address)})`)
 */
export function rewriteLinks(html: string, callFor: (address: string) => string | false | undefined): string {
  return html.replace(anchors, (tag) => {
    let isFound = false
    return tag.replace(attributes, (attribute: string, name: string, value?: string) => {
      if (isFound || !value || name.toLowerCase() !== 'href') return attribute
      isFound = true
      const call = callFor(decoded(value.replace(/^(["'])(.*)\1$/s, '$2')).trim())
      if (!call) return attribute
      // With `target="_blank"` the script alone would run in a new, empty window.
      return `href="${scriptAddress(call)}" onclick="location=this.href;return false"`
    })
  })
}

/** "example.com/menu", but not "menu.html". */
const siteName =
  /^(www\.|([^\s.:@/?#]+\.)+(?!(html?|php|aspx?|txt|pdf|docx?|jpe?g|png|gif|svg|mp[34])\b)\p{L}{2,}([/?#]|$))/iu

/** The full address of a link to a web page; undefined for any other link, such as one to a phone number. */
export function webPageOf(href: string | null | undefined): string | undefined {
  const address = href?.trim() ?? ''
  if (address.startsWith('//')) return `https:${address}`
  // A browser would look for it beside the player.
  if (siteName.test(address)) return `http://${address}`
  return /^https?:/i.test(address) ? address : undefined
}

/** The browser decodes a script address before it runs it. What comes out holds neither quotes nor "&". */
function scriptAddress(call: string): string {
  return `javascript:${encodeURIComponent(`void(${call})`).replaceAll("'", '%27')}`
}

/** The value of an attribute as the browser reads it. */
function decoded(value: string): string {
  if (!value.includes('&')) return value
  const markup = `<a title="${value.replaceAll('"', '&quot;')}">`
  return new DOMParser().parseFromString(markup, 'text/html').querySelector('a')?.title ?? ''
}
