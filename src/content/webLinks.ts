import { platformInfo } from '../core/platformInfo.ts'
import { browser } from '../services/browser.ts'
import { dialled } from '../services/phoneCalls.ts'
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
    if (!link || event.defaultPrevented) return
    const place = placeOnPage(link)
    if (place) {
      event.preventDefault()
      place.scrollIntoView()
      return
    }
    const address = link.getAttribute('href')?.trim() ?? ''
    // Many leave "mailto:" and "tel:" out, and the browser would look for a page of that name.
    if (/^[^\s:@/?#]+@[^\s:@/?#]+(\?|$)/.test(address)) link.setAttribute('href', `mailto:${address}`)
    const [, number] = /^(?:tel:)?(\+?[\d\s()-]{5,})$/i.exec(address) ?? []
    if (number) link.setAttribute('href', `tel:${dialled(number)}`)
    const page = webPageOf(address)
    if (!page || leadsIntoFrame(link)) return
    event.preventDefault()
    if (link.hasAttribute('data-outside')) browser.openOutside(page)
    else contentHooks.openChildBrowser(page)
  })
  document.addEventListener('submit', sendBeside)
}

const typed = 'textarea, input:not([type="hidden"], [type="submit"], [type="image"], [type="button"])'

/** Nor must the form of another site take the player's place, such as a "Donate" or the one for a newsletter. */
function sendBeside(event: SubmitEvent): void {
  const form = event.target as HTMLFormElement
  const page = webPageOf(form.getAttribute('action'))
  if (!page || event.defaultPrevented || leadsIntoFrame(form)) return
  form.setAttribute('target', '_blank')
  const isPost = form.getAttribute('method')?.toLowerCase() === 'post'
  // A form that is posted needs a second window, which a phone's shell may lack: there its hidden fields go into the page's
  // address, which sites take as well. What people have typed must not stand in one.
  if (isPost && (!platformInfo.isNative() || form.querySelector(typed))) return
  event.preventDefault()
  const address = new URL(page)
  if (!isPost) address.search = ''
  for (const [name, value] of new FormData(form)) address.searchParams.append(name, String(value))
  // What the tapped button stands for, such as the amount.
  const { name, value } = (event.submitter ?? {}) as Partial<HTMLButtonElement>
  if (name) address.searchParams.append(name, value ?? '')
  contentHooks.openChildBrowser(address.href)
}

/**
 * What a "#prices" means where the browser itself would go to another tab's page, which has the first place of that name.
 * Else it is left to the browser: the owner's styles may open what is the target.
 */
function placeOnPage(link: Element): Element | null | undefined {
  const [, name] = /^#(.+)/.exec(link.getAttribute('href') ?? '') ?? []
  if (!name) return undefined
  const value = CSS.escape(name)
  const place = link.closest('.x-panel')?.querySelector(`[id="${value}"], a[name="${value}"]`)
  const usual = document.getElementById(name) ?? document.querySelector(`a[name="${value}"]`)
  return place === usual ? undefined : place
}

/** The owner may have put a frame beside the link, for its page. */
function leadsIntoFrame(link: Element): boolean {
  const target = link.getAttribute('target')
  return Boolean(target && document.querySelector(`iframe[name="${CSS.escape(target)}"]`))
}
