import { own } from '../own.ts'

type Params = Record<string, string | undefined>

/** Parameters in the fragment of the page's address: "#~" and the base64 text of their pairs, or the plain pairs. */
export const hashParams = {
  /** A plain fragment has been read: parameters are written back plain as well. */
  DEBUG: false,

  getAllParams(): Params {
    const fragment = topFragment()
    if (!fragment.trim()) return {}
    const isEncoded = fragment.startsWith('~')
    if (!isEncoded) hashParams.DEBUG = true
    const pairs = (isEncoded ? atob(fragment.slice(1)) : fragment).split('&').filter(Boolean)
    return Object.fromEntries(pairs.map((pair) => pair.split('=') as [string, string?]))
  },

  setParams(params: Params): void {
    const pairs = Object.entries(params)
      .map(([name, value]) => (value === undefined ? name : `${name}=${value}`))
      .join('&')
    // No new history entry: a parameter that was removed must not come back with the back key.
    history.replaceState(history.state, '', `#${hashParams.DEBUG ? pairs : `~${btoa(pairs)}`}`)
  },

  getParam(name: string): string | null {
    return own(hashParams.getAllParams(), name) ?? null
  },

  setParam(name: string, value: string): void {
    hashParams.setParams({ ...hashParams.getAllParams(), [name]: value })
  },

  removeParam(name: string): void {
    const params = hashParams.getAllParams()
    if (!Object.hasOwn(params, name)) return
    delete params[name]
    hashParams.setParams(params)
  },
}

/** The fragment of the page around the player, without "#"; the player's own when that page is of another origin. */
function topFragment(): string {
  try {
    return (window.top ?? window).location.hash.slice(1)
  } catch {
    return location.hash.slice(1)
  }
}
