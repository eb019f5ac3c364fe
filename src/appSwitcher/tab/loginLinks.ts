import { settings } from '../../core/settings.ts'
import { logins } from './logins.ts'

/** The links that open an app in the preview player. People scan them as QR codes. */
export const loginLinks = {
  /** An appcode, or an appcode and a one-time token. */
  partsOf(text: string): string[] | undefined {
    const address = text.replace(/^.*?:\/\//s, '')
    if (address.includes(settings.previewLinkDomain)) return partsOfPreviewLink(address)
    const code = address.replace('promo/', '').replace(/^[^/]*\//, '')
    return code ? code.split('/') : undefined
  },

  follow(text: string): void {
    const parts = loginLinks.partsOf(text)?.map((part) => part.trim()) ?? []
    const [appcode = '', token = ''] = parts
    if (parts.length === 2) void logins.sessionLogin(appcode, token)
    if (parts.length === 1) void logins.onAppload(appcode, '')
  },
}

/** An app has a host of its own; on the host "m" it stands in the path. */
function partsOfPreviewLink(address: string): string[] | undefined {
  const [host = '', ...path] = address.split('/')
  const end = `.${settings.previewLinkDomain}`
  if (!host.endsWith(end)) return undefined
  const appcode = host.slice(0, -end.length)
  if (appcode !== 'm') return [appcode]
  return path.join('') ? path : undefined
}
