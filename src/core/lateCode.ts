import { countdown } from './countdown.ts'
import { failIfLate } from './failIfLate.ts'
import { patience } from './request.ts'

/**
 * The build puts this in the place of every `import()`. Most browsers remember for the page's life that an import has
 * failed, and never ask for the file again. So it makes sure that the files can be had before the browser imports them. It
 * always ends: a silent file fails.
 */
export async function loadLateCode<T>(
  load: () => Promise<T>,
  files: readonly string[] = [],
  importer = document.baseURI,
): Promise<T> {
  // Only a script can tell that the release is gone, and a failed style sheet may come first.
  const results = await Promise.allSettled(files.map((file) => have(new URL(file, importer).href)))
  for (const result of results) if (result.status === 'rejected') throw result.reason
  const imported = load().catch((error: unknown) => {
    lateCode.needsReload = true
    throw error
  })
  return failIfLate(imported, 'A file')
}

export const lateCode = {
  /**
   * What failed last can't be had on this page any more: a new release has taken its place, or the browser refuses it. Only
   * a reload helps.
   */
  needsReload: false,

  /** Makes sure that a file can be had which the code behind an `import()` loads by itself. */
  have: (file: string): Promise<void> => have(new URL(file, document.baseURI).href),
}

/** What has been asked for, by address. A file that could not be had is asked for anew. */
const asked = new Map<string, Promise<void>>()

function have(address: string): Promise<void> {
  const known = asked.get(address)
  if (known) return known
  const coming = address.endsWith('.css') ? addSheet(address) : fetchScript(address)
  asked.set(address, coming)
  coming.catch(() => asked.delete(address))
  return coming
}

/** Brings a script into the browser's cache. */
async function fetchScript(address: string): Promise<void> {
  // The page itself has asked for it, or the phone has it: packaged files can't be fetched.
  if (isNamedByPage(address) || !address.startsWith('http')) return
  const abort = new AbortController()
  const limit = countdown(patience, () => abort.abort())
  lateCode.needsReload = false
  try {
    const reply = await fetch(address, { signal: abort.signal })
    // The release that the page belongs to is gone, or the line wants a login: both send a web page, too.
    const isPage = reply.headers.get('content-type')?.startsWith('text/html')
    if (isPage || reply.status === 404 || reply.status === 410) lateCode.needsReload = true
    if (!reply.ok || isPage) throw new Error(`${address} answered ${reply.status}`)
    // A large file may take its time on a slow line, as long as it goes on.
    const reader = reply.body?.getReader()
    while (reader && !(await reader.read()).done) limit.renew()
  } finally {
    limit.stop()
  }
}

function isNamedByPage(address: string): boolean {
  const elements = document.querySelectorAll<HTMLElement>('script[src], link[rel=modulepreload]')
  return [...elements].some(
    (one) => (one as HTMLScriptElement).src === address || (one as HTMLLinkElement).href === address,
  )
}

function addSheet(address: string): Promise<void> {
  const sheets = document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')
  if ([...sheets].some(({ href }) => href === address)) return Promise.resolve()
  const link = document.createElement('link')
  const loaded = new Promise<void>((resolve, reject) => {
    link.onload = () => resolve()
    link.onerror = () => reject(new Error(`${address} could not be loaded`))
  })
  link.rel = 'stylesheet'
  link.crossOrigin = ''
  link.href = address
  document.head.append(link)
  return failIfLate(loaded, 'A file').catch((error: unknown) => {
    link.remove()
    throw error
  })
}
