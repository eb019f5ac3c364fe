import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { root } from '../scripts/install.mjs'
import { setStage } from './harness.ts'
import { slowTime } from './pageScripts.ts'

const stage = setStage()

const folder = mkdtempSync(join(tmpdir(), 'player-patches-'))
const key = join(folder, 'key.pem')
let patchPublicKey: string

const script = (...values: string[]) =>
  execFileSync(process.execPath, [join(root, 'scripts/signPatch.mjs'), ...values], {
    encoding: 'utf8',
  }).trim()

beforeAll(() => {
  patchPublicKey = script('keys', key)
})
afterAll(() => rmSync(folder, { recursive: true }))

interface PatchFile {
  name: string
  js: string
  signature?: string
}

const range = { from: '6.0.0', to: '6.99.99' }

function signed(name: string, js: string): PatchFile {
  const file = join(folder, 'patch.json')
  writeFileSync(file, JSON.stringify({ name, js, run_at: 'launch', run_limit: false, ...range }))
  return JSON.parse(script(key, file)) as PatchFile
}

async function publish(files: PatchFile[]): Promise<void> {
  const patches = files.map(({ name }) => ({ name, ...range, url: `${name}.json` }))
  await stage.services.answer({ path: 'patch/app-v6.json', body: { patches } })
  for (const file of files) await stage.services.answer({ path: `patch/${file.name}.json`, body: file })
}

/** Resolves when the player has looked for patches. */
const checked = "JSON.parse(vl.storage.local.getItem('vl_patch')).lastRun"

test('the app uses what a signed patch declares or replaces', async () => {
  await publish([
    signed('dispatch', 'function showWidget(tab) { document.title = "Patched: " + tab.label }'),
    signed('texts', `vl.ui.alert = (title) => { globalThis.alerted = title }`),
  ])
  const player = await stage.player('wrenfold', { settings: { patchPublicKey } })
  const { page } = player
  await expect.poll(() => page.evaluate(checked)).toBeTruthy()
  const slow = await page.addInitScript(slowTime)
  await page.reload()
  await player.ready()
  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Allergens').tap()
  await expect.poll(() => page.title()).toBe('Patched: Allergens')

  // The start itself calls it when the connection is missing.
  await slow.dispose()
  await stage.services.answer({ path: '*', drop: true })
  await page.reload()
  await expect.poll(() => page.evaluate('globalThis.alerted')).toBe('Internet Connection Required')
})

test('without all of its code the app starts unpatched, and leaves the patch for the next start', async () => {
  // The owner of this name is in a file that the app itself does not need.
  await publish([signed('menu', 'function GetCategoryInfo() {}')])
  const player = await stage.player('wrenfold', { settings: { patchPublicKey } })
  const { page } = player
  const isPatched = () => page.evaluate("typeof GetCategoryInfo === 'function'")
  await expect.poll(() => page.evaluate(checked)).toBeTruthy()
  await page.route('**/assets/feature*.js', (route) => route.abort())
  await page.reload()
  await player.ready()
  expect(await isPatched()).toBe(false)
  await page.unroute('**/assets/feature*.js')
  // A silent file, too: what checks the signature.
  await page.route('**/assets/ed25519*.js', () => {})
  await page.reload()
  await player.ready()
  expect(await isPatched()).toBe(false)
  await page.unroute('**/assets/ed25519*.js')
  await page.addInitScript(slowTime)
  await page.reload()
  await player.ready()
  expect(await isPatched()).toBe(true)
})

test('an unsigned or altered patch never runs', async () => {
  const js = 'globalThis.harmful = true'
  const good = signed('good', 'globalThis.harmless = true')
  await publish([
    { ...good, name: 'renamed' },
    { ...signed('altered', 'globalThis.harmless = true'), js },
    { ...signed('unsigned', js), signature: '' },
    good,
  ])
  const player = await stage.player('wrenfold', { settings: { patchPublicKey } })
  const { page } = player
  await expect.poll(() => page.evaluate(checked)).toBeTruthy()
  const stored = await page.evaluate<string>("vl.storage.local.getItem('vl_patch')")
  expect(stored).toContain('"good"')
  expect(stored).not.toContain('harmful')
  await page.addInitScript(slowTime)
  await page.reload()
  await player.ready()
  expect(await page.evaluate('harmless')).toBe(true)

  // Somebody has changed what is stored.
  await page.evaluate(
    (text) => {
      localStorage.setItem('app_wrenfold_vl_patch', text)
    },
    stored.replace('harmless', 'harmful'),
  )
  await page.reload()
  await player.ready()
  expect(await page.evaluate('[globalThis.harmful, globalThis.harmless]')).toEqual([undefined, undefined])
})

test('older code opens tabs by functions of their own, and may replace these', async () => {
  const player = await stage.player('wrenfold-content')
  const { page } = player
  await page.waitForFunction('typeof showMoreQuizPanel === "function"')
  await expect
    .poll(async () => {
      await page.evaluate('showMoreQuizPanel("Quiz")')
      return page.getByText('Number of Questions').isVisible()
    })
    .toBe(true)
  await page.evaluate(`showMoreNewsPanel = (title) => { document.title = 'instead of ' + title }`)
  await player.back()
  await page.evaluate(`showWidget(json_Tab_buf.tabs.find(({ name }) => name === 'rssfeed'))`)
  expect(await page.title()).toBe('instead of Village news')
})
