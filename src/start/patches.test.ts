import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { publish } from '../core/publish.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { Patch, patchScope } from './patches.ts'
import { UpdateManager } from './updateManager.ts'

const folder = mkdtempSync(join(tmpdir(), 'patches-'))
const key = join(folder, 'key.pem')
const script = (...values: string[]) =>
  execFileSync('node', ['scripts/signPatch.mjs', ...values], { encoding: 'utf8' }).trim()
settings.patchPublicKey = script('keys', key)
settings.patchURL = 'https://patches.example/patch/'

const range = { from: '6.0.0', to: '6.99.99' }

function signed(name: string, js: string, more: object = {}): Record<string, unknown> {
  const file = join(folder, 'patch.json')
  writeFileSync(file, JSON.stringify({ name, js, run_at: 'asap', run_limit: false, ...range, ...more }))
  return JSON.parse(script(key, file)) as Record<string, unknown>
}

/** Functions that patches call and replace. */
const published = { greet: () => 'old', ran: vi.fn() }
publish(published)
publish(patchScope)

let files: Record<string, unknown>
const entry = (name: string, more: object = {}) => ({
  name,
  ...range,
  url: `${settings.patchURL}${name}.json`,
  ...more,
})
const fetched = vi.fn((url: string) =>
  url in files ? Promise.resolve(new Response(JSON.stringify(files[url]))) : Promise.reject(new TypeError()),
)

/** A start of the player, its list check included. */
async function start(loadAll = () => Promise.resolve(true)): Promise<void> {
  const patch = new Patch()
  const check = vi.spyOn(patch, 'check')
  await patch.run(loadAll)
  await check.mock.results[0]?.value
}

function publishList(patches: unknown[], documents: Record<string, unknown>[] = []): void {
  files = { [`${settings.patchURL}app-v6.json`]: { patches } }
  for (const one of documents) files[`${settings.patchURL}${String(one.name)}.json`] = one
}

const stored = () => JSON.parse(local.getItem('vl_patch') ?? '') as Record<string, unknown>

beforeEach(() => {
  localStorage.clear()
  fetched.mockClear()
  vi.stubGlobal('fetch', fetched)
  published.ran = vi.fn()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterAll(() => rmSync(folder, { recursive: true }))

test('a signed patch replaces a function, after every feature has come in', async () => {
  publishList([entry('a')], [signed('a', 'function greet() { return "new" }; ran()')])
  const loadAll = vi.fn(() => {
    expect(published.greet()).toBe('old')
    return Promise.resolve(true)
  })
  await start(loadAll)
  expect(published.greet()).toBe('new')
  expect(published.ran).toHaveBeenCalledOnce()

  // The next start runs it again and asks nobody.
  fetched.mockClear()
  await start()
  expect(published.ran).toHaveBeenCalledTimes(2)
  expect(fetched).not.toHaveBeenCalled()
})

test('an altered, unsigned or foreign patch never runs', async () => {
  const altered = { ...signed('altered', 'ran(1)'), js: 'ran(2)' }
  const { signature: _, ...unsigned } = signed('unsigned', 'ran(3)')
  files = {}
  publishList(
    [
      entry('altered'),
      entry('unsigned'),
      entry('away', { url: 'https://elsewhere.example/patch/good.json' }),
      entry('above', { url: `${settings.patchURL}../good.json` }),
      entry('old', { from: '5.0.0', to: '6.0.0' }),
      null,
    ],
    [altered, unsigned],
  )
  const loadAll = vi.fn(() => Promise.resolve(true))
  await start(loadAll)
  expect(stored().patches).toEqual([])
  expect(fetched).toHaveBeenCalledTimes(3)

  // Nor does one that was altered in the store.
  local.setItem(
    'vl_patch',
    JSON.stringify({ patches: [{ ...altered, from: '1', to: '9' }], lastRun: new Date() }),
  )
  await start(loadAll)
  expect(published.ran).not.toHaveBeenCalled()
  expect(loadAll).not.toHaveBeenCalled()
})

test('an old patch runs neither for newer versions nor under another name, also once it was stored', async () => {
  const old = signed('old', 'ran("old")', { from: '5.0.0', to: '6.0.0' })
  const url = `${settings.patchURL}old.json`
  publishList([entry('old'), entry('new', { url })], [old])
  await start()
  expect(stored().patches).toEqual([])
  local.setItem('vl_patch', JSON.stringify({ patches: [{ ...old, ...range }], lastRun: new Date() }))
  await start()
  expect(published.ran).not.toHaveBeenCalled()
})

test('a patch that is signed anew for other versions takes the place of the stored one, and its runs count on', async () => {
  const once = { run_limit: 1 }
  publishList([entry('a'), entry('once')], [signed('a', 'ran(1)'), signed('once', 'ran("once")', once)])
  await start()
  const wider = { from: '6.0.0', to: '7.0.0' }
  publishList(
    [entry('a', wider), entry('once', wider)],
    [signed('a', 'ran(2)', wider), signed('once', 'ran("once")', { ...once, ...wider })],
  )
  local.setItem('vl_patch', JSON.stringify({ ...stored(), lastRun: 0 }))
  await start()
  expect(published.ran.mock.calls).toEqual([[1], ['once'], [1], [2]])
})

test('a patch whose limit the builder has lifted, or set, goes by the new one', async () => {
  const documents = (lifted: number | false, set: number | false, versions = {}) => [
    signed('lifted', 'ran("lifted")', { run_limit: lifted, ...versions }),
    signed('set', 'ran("set")', { run_limit: set, ...versions }),
  ]
  publishList([entry('lifted'), entry('set')], documents(1, false))
  await start()
  const wider = { from: '6.0.0', to: '7.0.0' }
  publishList([entry('lifted', wider), entry('set', wider)], documents(false, 1, wider))
  local.setItem('vl_patch', JSON.stringify({ ...stored(), lastRun: 0 }))
  await start()
  published.ran.mockClear()
  await start()
  expect(published.ran.mock.calls).toEqual([['lifted']])
})

test('limits count successful runs, across starts and new lists', async () => {
  publishList(
    [entry('once'), entry('fails'), entry('throws'), entry('later')],
    [
      signed('once', 'ran("once")', { run_limit: 1 }),
      signed('fails', 'ran("fails", patch_applied("once")); patch_success = false', { run_limit: 1 }),
      signed('throws', 'throw new Error()', { run_limit: 1 }),
      signed('later', 'ran("later")', { run_at: 'launch', run_limit: 2 }),
    ],
  )
  await start()
  expect(published.ran.mock.calls).toEqual([['once'], ['fails', true]])
  published.ran.mockClear()
  local.setItem('vl_patch', JSON.stringify({ ...stored(), lastRun: 0 }))
  await start()
  expect(published.ran.mock.calls).toEqual([['fails', false], ['later'], ['fails', false]])
  const patches = stored().patches as { run_limit: number }[]
  expect(patches.map(({ run_limit }) => run_limit)).toEqual([0, 1, 1, 1])

  // What they replace may be in the part that is missing.
  published.ran.mockClear()
  await start(() => Promise.resolve(false))
  expect(published.ran).not.toHaveBeenCalled()
  expect(stored().patches).toEqual(patches)
})

test('a failed check changes nothing and is made again at the next start', async () => {
  files = {}
  for (const damaged of ['{', 'null', '[]', '7', '{"patches":[null],"patchLookup":3,"lastRun":"x"}']) {
    local.setItem('vl_patch', damaged)
    fetched.mockClear()
    await start()
    expect(fetched, damaged).toHaveBeenCalledOnce()
    expect(stored().patches, damaged).toEqual([])
  }
  publishList([])
  await start()
  await start()
  expect(fetched).toHaveBeenCalledTimes(2)
})

test('patches stay with the app that the start began with', async () => {
  publishList([entry('a')], [signed('a', 'ran()')])
  const run = start()
  settings.appcode = 'preview'
  await run
  expect(settings.appcode).toBe('preview')
  expect(local.getItem('vl_patch')).toBeNull()
  settings.appcode = 'trelvosk'
  expect(stored().patches).toHaveLength(1)
})

test('an update is told from a first installation, without marking the start as offline', () => {
  expect(new UpdateManager('6.9.0').requiresUpdate).toBe(false)
  expect(local.getItem('version')).toBe('6.9.0')
  local.setItem('tabs', '{}')
  expect(new UpdateManager('6.21.2')).toMatchObject({ requiresUpdate: true, previousVersion: '6.9.0' })
  expect(new UpdateManager('6.21.2')).toMatchObject({ requiresUpdate: false, previousVersion: 0 })
  expect(state.is_running_in_offline).toBe(false)
})
