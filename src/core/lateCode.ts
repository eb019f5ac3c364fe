import { patience } from './request.ts'

/**
 * The build puts this in the place of every `import()`. Most browsers remember for the page's life that an import has
 * failed, and never ask for the file again. So it makes sure that the files can be had before the browser imports them.
 */
export async function loadLateCode<T>(
  load: () => Promise<T>,
  files: readonly string[] = [],
  importer = document.baseURI,
): Promise<T> {
  await Promise.all(files.map((file) => have(new URL(file, importer).href)))
  try {
    return await load()
  } catch (error) {
    lateCode.needsReload = true
    throw error
  }
}

export const lateCode = {
  /** Some code can't be had on this page any more: a new release has taken its place, or the browser refuses it. */
  needsReload: false,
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
  const reply = await fetch(address, { signal: timeLimit() })
  await reply.arrayBuffer()
  if (reply.ok) return
  // The release that the page belongs to is gone.
  if (reply.status === 404 || reply.status === 410) lateCode.needsReload = true
  throw new Error(`${address} answered ${reply.status}`)
}

function isNamedByPage(address: string): boolean {
  const elements = document.querySelectorAll<HTMLElement>('script[src], link[rel=modulepreload]')
  return [...elements].some(
    (one) => (one as HTMLScriptElement).src === address || (one as HTMLLinkElement).href === address,
  )
}

/** `AbortSignal.timeout` is younger than the oldest browsers that must work. */
function timeLimit(): AbortSignal {
  const abort = new AbortController()
  setTimeout(() => abort.abort(), patience)
  return abort.signal
}

function addSheet(address: string): Promise<void> {
  const sheets = document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')
  if ([...sheets].some(({ href }) => href === address)) return Promise.resolve()
  return new Promise((resolve, reject) => {
    const link = document.createElement('link')
    const fail = () => {
      link.remove()
      reject(new Error(`${address} could not be loaded`))
    }
    const timer = setTimeout(fail, patience)
    link.onload = () => {
      clearTimeout(timer)
      resolve()
    }
    link.onerror = () => {
      clearTimeout(timer)
      fail()
    }
    link.rel = 'stylesheet'
    link.crossOrigin = ''
    link.href = address
    document.head.append(link)
  })
}
