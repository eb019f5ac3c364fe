import { own } from '../own.ts'

/** The parameters of an address, decoded. Throws on a broken percent escape. */
export const urlTools = {
  /** Gives the parameters of an address, the page's own by default. */
  getParams(address = location.search): Record<string, string> {
    return urlTools.paramsToObject(address.slice(address.indexOf('?') + 1))
  },

  paramsToObject(text: string): Record<string, string> {
    const pairs = text.replaceAll('+', ' ').matchAll(/[?&]?([^=]+)=([^&]*)/g)
    return Object.fromEntries(
      Array.from(pairs, ([, name = '', value = '']) => [decodeURIComponent(name), decodeURIComponent(value)]),
    )
  },

  getParam(address: string | undefined, name: string): string | null {
    return own(urlTools.getParams(address), name) ?? null
  },
}
