import { failIfLate } from '../core/failIfLate.ts'
import { isRecord } from '../core/isRecord.ts'
import { Local } from '../core/local.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { startLimit } from '../core/startLimit.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { version } from '../core/version.ts'

/** A correction of the player's code that the builder publishes between releases. */
interface PatchDocument extends Range {
  name: string
  js: string
  /** When it runs: "launch" only at the start of the player, "asap" at every chance. */
  run_at: string
  /** Successful runs left; false for no limit. */
  run_limit: number | false
  /** The signature covers all but `run_limit`, which counts down while the patch is stored. */
  signature: string
}

/** First and last player version that a patch is for. */
interface Range {
  from: string
  to: string
}

interface Entry extends Range {
  name: string
  url: string
}

interface Stored {
  patches: PatchDocument[]
  /** Positions in `patches` by name. */
  patchLookup: Record<string, number>
  /** Time of the last list check; 0 before the first. */
  lastRun: Date | 0
}

/** Time in ms between two checks of the patch list. */
const UPDATE_INTERVAL = 20_000_000

let applied = new Set<string>()

/** What a running patch finds on the page. */
export const patchScope = {
  /** A patch sets it to false to report that it failed. */
  patch_success: true,
  /** Whether a patch has run successfully in this pass. */
  patch_applied: (name: string) => applied.has(name),
}

export class Patch {
  stored: Stored = { patches: [], patchLookup: {}, lastRun: 0 }
  /** The app whose store holds the patches. The start may move on to another. */
  appcode = ''

  /**
   * Runs the stored patches, then looks for new ones behind the start. Resolves when the stored ones have run, at
   * once if there are none. `loadAll` brings every feature in, because a patch may replace any of them: when one is
   * missing, no patch runs.
   */
  async run(loadAll: () => Promise<boolean>): Promise<void> {
    try {
      this.load()
      await this.pass('launch', loadAll)
    } catch (error) {
      console.warn('patches could not run', error)
    }
    this.check(loadAll).catch((error: unknown) => console.warn('patch check failed', error))
  }

  load(): void {
    this.appcode = settings.appcode
    const stored = storedJson('vl_patch')
    if (isRecord(stored)) {
      const { patches, patchLookup, lastRun } = stored
      if (Array.isArray(patches) && patches.every(isRecord)) {
        this.stored.patches = patches as unknown as Stored['patches']
      }
      if (isRecord(patchLookup)) this.stored.patchLookup = patchLookup as Stored['patchLookup']
      if (lastRun) this.stored.lastRun = new Date(lastRun as string)
    } else this.save()
  }

  save(): void {
    // Meanwhile the player may have changed to another app.
    new Local(this.appcode).keep('vl_patch', JSON.stringify(this.stored))
  }

  async pass(point: 'launch' | 'asap', loadAll: () => Promise<boolean>): Promise<void> {
    const due: PatchDocument[] = []
    for (const patch of this.stored.patches) {
      if (!isForThisPlayer(patch) || (point === 'asap' && patch.run_at === 'launch')) continue
      if (patch.run_limit !== false && !(patch.run_limit > 0)) continue
      if (await isSigned(patch)) due.push(patch)
    }
    if (due.length > 0 && !(await loadAll())) throw new Error('A part of the app is missing')
    applied = new Set()
    for (const patch of due) this.apply(patch)
    this.save()
  }

  apply(patch: PatchDocument): void {
    patchScope.patch_success = true
    try {
      // `eval` as a member runs code in the page's scope, where a patch can declare functions anew.
      globalThis.eval(patch.js)
    } catch (error) {
      console.warn('patch eval failed', error)
      return
    }
    if (!patchScope.patch_success) {
      console.warn(`patch applied with failure output: ${patch.name}`)
      return
    }
    applied.add(patch.name)
    console.log(`patch applied: ${patch.name}`)
    if (patch.run_limit) patch.run_limit--
  }

  /** Brings the stored patches in line with the published list. */
  async check(loadAll: () => Promise<boolean>): Promise<void> {
    if (Date.now() - Number(this.stored.lastRun) < UPDATE_INTERVAL) {
      console.log('too soon since last check for patches, skipped')
      return
    }
    const major = state.app.version.split('.')[0]
    const reply = isAuthenticated(settings.patchURL)
      ? await request(`${settings.patchURL}app-v${major}.json`, { fresh: true })
      : undefined
    if (reply?.ended !== 'answer') {
      console.warn('connection to patch server failed')
      return
    }
    const list = jsonOf(reply)
    if (!isRecord(list) || !Array.isArray(list.patches)) {
      console.warn('Invalid patch list data')
      return
    }

    const patches: Stored['patches'] = []
    const patchLookup: Stored['patchLookup'] = {}
    for (const entry of list.patches as unknown[]) {
      if (!isEntry(entry)) {
        console.warn('Invalid patch info')
        continue
      }
      if (!isForThisPlayer(entry)) continue
      const known = this.storedPatch(entry.name)
      const isCurrent = known && isListed(known, entry) && (await isSigned(known))
      const patch = isCurrent ? known : await download(entry)
      if (!patch) continue
      // The builder may have signed the same code for other versions: its runs count on, unless it has lost or got a limit.
      const isCounted = patch.run_limit !== false && known && known.run_limit !== false
      if (isCounted && patch.js === known.js) patch.run_limit = known.run_limit
      patchLookup[patch.name] = patches.length
      patches.push(patch)
    }
    this.stored = { patches, patchLookup, lastRun: new Date() }
    this.save()
    await this.pass('asap', loadAll)
  }

  storedPatch(name: string): PatchDocument | undefined {
    const { patches, patchLookup } = this.stored
    return Object.hasOwn(patchLookup, name) ? patches[patchLookup[name] ?? -1] : undefined
  }
}

export const patch = new Patch()

async function download(entry: Entry): Promise<PatchDocument | undefined> {
  const { name, url } = entry
  const reply = await request(new URL(url, settings.patchURL).href)
  if (reply.ended !== 'answer') {
    console.warn(`Could not load patch: ${name} at url:${url}`)
    return undefined
  }
  const patch = jsonOf(reply)
  if (!isPatch(patch)) return undefined
  // The list says which versions it is for, and the signature whether that is true.
  const listed = { ...patch, from: entry.from, to: entry.to }
  return isListed(listed, entry) && (await isSigned(listed)) ? listed : undefined
}

/** A list must not pass one patch off as another, or bring an old one back for newer versions. */
function isListed({ name, from, to }: PatchDocument, entry: Entry): boolean {
  return name === entry.name && from === entry.from && to === entry.to
}

async function isSigned({ name, js, run_at, from, to, signature }: PatchDocument): Promise<boolean> {
  if (!settings.patchPublicKey) return false
  const { ed25519 } = await fetchVerifier()
  try {
    const signed = new TextEncoder().encode(JSON.stringify([name, js, run_at, from, to]))
    return ed25519.verify(bytes(signature), signed, bytes(settings.patchPublicKey))
  } catch {
    // The text is no signature at all.
    return false
  }
}

/** A start doesn't wait for a silent line longer than for everything else. */
function fetchVerifier() {
  const verifier = import('@noble/curves/ed25519.js')
  return failIfLate(verifier, 'The code that checks signatures', startLimit.left())
}

function bytes(hex: string): Uint8Array {
  return Uint8Array.from(hex.match(/../g) ?? [], (pair) => parseInt(pair, 16))
}

function isForThisPlayer({ from, to }: Range): boolean {
  return version.withinVersions(from, to)
}

function isEntry(value: unknown): value is Entry {
  if (!isRecord(value)) return false
  return [value.name, value.from, value.to, value.url].every(isText) && isUnderPatchURL(value.url as string)
}

/** Patches travel over TLS only, or on the device itself. */
function isAuthenticated(url: string): boolean {
  return /^(https:|http:\/\/(localhost|127\.0\.0\.1)[:/])/.test(url)
}

function isUnderPatchURL(url: string): boolean {
  try {
    return new URL(url, settings.patchURL).href.startsWith(new URL(settings.patchURL).href)
  } catch {
    return false
  }
}

function isPatch(value: unknown): value is PatchDocument {
  if (!isRecord(value)) return false
  const { name, js, run_at, run_limit } = value
  return [name, js, run_at].every(isText) && (run_limit === false || typeof run_limit === 'number')
}

function isText(value: unknown): value is string {
  return typeof value === 'string'
}
