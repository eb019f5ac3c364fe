// Shows what a screen looks like on a phone: taps its way through an app of the stand-in and saves a picture of each
// step. It plays the build in PLAYER_DIST, else in dist/.
//
//   node scripts/look.mjs wrenfold [--dark] [--text 200] [--tap "More" --tap "Our story"] out.png

import { parse, resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { chromium } from 'playwright-core'
import { runnerImport } from 'vite'
import { findBrowser, root } from './install.mjs'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    dark: { type: 'boolean' },
    text: { type: 'string', default: '100' },
    tap: { type: 'string', multiple: true, default: [] },
  },
})
const [app, picture] = positionals
if (!app || !picture) {
  console.error('Usage: node scripts/look.mjs <appcode> [--dark] [--text 200] [--tap <name>]… <picture.png>')
  process.exit(1)
}

const load = async (file) => (await runnerImport(file, { root, configFile: false, logLevel: 'error' })).module
const { startServices } = await load('./builder/client.ts')
const { preparePlayer } = await load('./tests/player.ts')

const services = await startServices(resolve(process.env.PLAYER_DIST ?? `${root}/dist`))
const browser = await chromium.launch({ executablePath: findBrowser() })
try {
  const player = await preparePlayer(browser, services, values.dark ? `${app}-side` : app, {
    textSize: Number(values.text),
  })
  await player.start()
  await player.ready()
  await save(player, '')
  for (const [step, name] of values.tap.entries()) {
    await tap(player.page, name)
    await save(player, `-${step + 1}`)
  }
  for (const error of player.errors) console.error(error)
} finally {
  await browser.close()
  await services.stop()
}

/** Waits for pictures and transitions, and until the next row may be tapped. */
async function save({ page }, step) {
  await page.waitForTimeout(1500)
  const { dir, name } = parse(resolve(picture))
  const path = `${dir}/${name}${step}.png`
  await page.screenshot({ path })
  console.log(path)
}

/** Taps what is called so: a tab of the bar, a button or any text. The last one lies on top. */
async function tap(page, name) {
  const named = ['tab', 'button', 'link'].map((role) => page.getByRole(role, { name, exact: true }))
  for (const place of [...named, page.getByText(name)]) {
    const visible = place.filter({ visible: true })
    if (await visible.count()) return visible.last().tap()
  }
  throw new Error(`Nothing on the screen is called "${name}"`)
}
