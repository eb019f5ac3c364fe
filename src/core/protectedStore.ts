import { exclusively } from './exclusively.ts'
import { inDatabase } from './inDatabase.ts'
import { local } from './local.ts'

/** A secret in memory, and the encrypted text that the local store has for it (none while it is being written). */
interface Secret {
  value: string
  stored?: string
}

const secrets = new Map<string, Secret>()

/**
 * Passwords and the like, kept on the device. The local store holds them encrypted, with a key that the browser keeps:
 * the page can use it, but never read it out.
 */
export const protectedStore = {
  /** Decrypts a secret into memory. Awaited at the start for every secret that somebody reads. */
  async load(key: string): Promise<void> {
    const stored = local.getItem(key)
    if (!stored) return
    const value = await decrypt(stored).catch(() => undefined)
    if (value !== undefined && local.getItem(key) === stored)
      secrets.set(local.storageKey(key), { value, stored })
  },

  /** The secret, at once and from memory; null while it is not loaded. */
  getItem(key: string): string | null {
    const secret = secrets.get(local.storageKey(key))
    if (secret && secret.stored === undefined) return secret.value
    const stored = local.getItem(key)
    if (secret && secret.stored === stored) return secret.value
    // Another tab has removed or replaced it.
    if (stored) void protectedStore.load(key)
    return null
  },

  async setItem(key: string, value: string): Promise<void> {
    const place = local.storageKey(key)
    const secret: Secret = { value }
    secrets.set(place, secret)
    local.forget(key)
    // Without encryption it lives in memory only.
    const stored = await encrypt(value).catch(() => undefined)
    if (stored === undefined || secrets.get(place) !== secret) return
    secret.stored = stored
    local.keep(key, stored)
  },

  removeItem(key: string): void {
    secrets.delete(local.storageKey(key))
    local.forget(key)
  },
}

async function encrypt(text: string): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const data = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv },
    await deviceKey(),
    new TextEncoder().encode(text),
  )
  return btoa(String.fromCharCode(...iv, ...new Uint8Array(data)))
}

async function decrypt(stored: string): Promise<string> {
  const bytes = Uint8Array.from(atob(stored), (letter) => letter.charCodeAt(0))
  const algorithm = { name: 'AES-GCM', iv: bytes.subarray(0, 12) }
  return new TextDecoder().decode(
    await crypto.subtle.decrypt(algorithm, await deviceKey(), bytes.subarray(12)),
  )
}

function deviceKey(): Promise<CryptoKey> {
  return exclusively('deviceKey', async () => {
    const kept = (await inKeys((keys) => keys.get('device'))) as CryptoKey | undefined
    if (kept) return kept
    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ])
    await inKeys((keys) => keys.put(made, 'device'))
    return made
  })
}

function inKeys<T>(step: (keys: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  return inDatabase('playerKeys', 'keys', step)
}
