import { settings } from '../settings.ts'

export const imageUrl = {
  /** Insecure pictures come through the builder's proxy: a secure page doesn't load them otherwise. */
  appendImageProxy(address: string): string {
    if (!address || imageUrl.isHttps(address)) return address
    return `${settings.serviceURL}proxies/imageProxy.php?url=${encodeURIComponent(address)}`
  },

  isHttps(address: string): boolean {
    return address.startsWith('https')
  },
}
