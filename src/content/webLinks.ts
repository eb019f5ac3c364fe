import { browser } from '../services/browser.ts'
import { contentHooks } from '../shell/contentActions.ts'
import { webPageOf } from '../ui/links.ts'

/**
 * Opens links to web pages beside the player, whoever has written them and however late they come: from a page in its
 * place, a phone's shell has no way back.
 */
export function watchWebLinks(): void {
  document.addEventListener('click', (event) => {
    // The player's own links to the browser do this by themselves.
    const link =
      event.target instanceof Element && event.target.closest('a:not(.webapp_external_webview_link), area')
    const page = link && webPageOf(link.getAttribute('href'))
    if (!page || event.defaultPrevented || leadsIntoFrame(link)) return
    event.preventDefault()
    if (link.hasAttribute('data-outside')) browser.openOutside(page)
    else contentHooks.openChildBrowser(page)
  })
}

/** The owner may have put a frame beside the link, for its page. */
function leadsIntoFrame(link: Element): boolean {
  const target = link.getAttribute('target')
  return Boolean(target && document.querySelector(`iframe[name="${CSS.escape(target)}"]`))
}
