// Prints how fast the built player is on a slow phone: medians of a few runs. Figures to read, not a test.

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { installBrowser, installPackages, root, runTool } from './install.mjs'
import { startPhoneBrowser } from './phoneBrowser.mjs'

const runs = 5
const slowPhone = { cpu: 4 }
const slowLine = { latency: 150, bytesPerSecond: 1_600_000 / 8 }
const app = 'wrenfold'
const longList = 5000
const manyTypes = [
  ...[
    'blobview',
    'about',
    'preferences',
    'tier',
    'menu',
    'cart',
    'gallery',
    'loyalty',
    'directory',
    'directoryList',
  ],
  ...['directoryHead', 'event', 'quiz', 'messageCentre', 'facebook', 'twitter', 'direction', 'streaming'],
  ...['shopBasket', 'blobFavourite'],
]

installPackages()
if (!runTool('vite/bin/vite.js', ['build', '--logLevel', 'warn'])) process.exit(1)

const server = spawn(
  process.execPath,
  ['builder/server.mjs', '--attached', '--player', 'dist', '--player-port', '0', '--port', '0'],
  { cwd: root, stdio: ['pipe', 'pipe', 'inherit'] },
)
const [services, player] = String((await once(server.stdout, 'data'))[0])
  .trim()
  .split(' ')
const bare = await serveBarePage()
const browser = startPhoneBrowser(installBrowser())

try {
  const starts = await repeat(startPlayer)
  const bares = await repeat(startBarePage)
  const first = median(starts.map((run) => run.time))
  const least = median(bares)
  print('first tab can be used', `${first} ms`)
  print('bare page, same three requests', `${least} ms`)
  print('ratio', (first / least).toFixed(2))
  print('first download, compressed', `${(median(starts.map((run) => run.bytes)) / 1000).toFixed(1)} KB`)
  print('start with the code in the cache', `${median(await repeat(startAgain))} ms`)
  print(`start with ${manyTypes.length} types of tabs`, `${median(await startWithManyTypes())} ms`)
  print('tab switch, until it is drawn', `${median(await repeat(switchTabs))} ms`)
  print(`open a list of ${longList} rows`, `${median(await repeat(openLongList))} ms`)
} finally {
  await browser.stop()
  bare.server.close()
  server.kill()
}

async function startPlayer() {
  const phone = await openPhone(slowLine)
  const time = await untilUsable(phone)
  // The page, its settings, and the script and styles that it names. What is only preloaded comes behind them.
  const bytes = await phone.evaluate(() =>
    ['navigation', 'resource']
      .flatMap((type) => performance.getEntriesByType(type))
      .filter(({ name }) => /\/(settings\.js|assets\/start-.*)?$/.test(name))
      .reduce((sum, { transferSize }) => sum + transferSize, 0),
  )
  await phone.close()
  return { time, bytes }
}

/** A later start: the phone has the player's files and the app's documents. */
async function startAgain() {
  const phone = await openPhone(slowLine)
  await untilUsable(phone)
  await wait(1500)
  const time = await untilUsable(phone)
  await phone.close()
  return time
}

async function startWithManyTypes() {
  const tabs = manyTypes.map((name, index) => ({ tab_id: String(2000 + index), name }))
  await control('change', { appcode: app, tabs })
  const answers = { 'getMenu-v3.php': { menuitems: [] }, 'getLoyalty.php': [{}], 'getGallery.php': [] }
  for (const [path, body] of Object.entries(answers)) await control('answer', { path, body })
  const times = await repeat(async () => (await startPlayer()).time)
  await control('reset')
  return times
}

/** From the navigation until the first tab can be tapped. */
function untilUsable(phone) {
  return untilDrawn(phone, `${player}/${app}/`, () =>
    Boolean(document.querySelector('#tabpanel .x-panel') && !document.querySelector('.x-mask')),
  )
}

async function startBarePage() {
  const phone = await openPhone(slowLine)
  const time = await untilDrawn(phone, bare.address, () => globalThis.isDone)
  await phone.close()
  return time
}

/**
 * From the navigation until a tap would be heard after the first frame in which `isThere` holds. The page takes the time
 * itself: questions from here would delay it.
 */
async function untilDrawn(phone, address, isThere) {
  await phone.prepare(`{
    const isThere = ${isThere}
    globalThis.drawn = new Promise((resolve) => {
      const look = () => {
        // As urgent as a tap: pictures may still be on their way into the frame.
        if (isThere()) scheduler.postTask(() => resolve(performance.now()), { priority: 'user-blocking' })
        else requestAnimationFrame(look)
      }
      requestAnimationFrame(look)
    })
  }`)
  await phone.go(address)
  return phone.evaluate(() => globalThis.drawn)
}

async function switchTabs() {
  const phone = await openPhone()
  await openReady(phone)
  const time = await tapAndDraw(phone, '.x-tab:nth-child(2)')
  await phone.close()
  return time
}

/** A tier tab with thousands of children, opened from the bar. */
async function openLongList() {
  const list = await (await fetch(`${services}/services/getTabs.php?appcode=${app}`)).json()
  const first = list.tabs.find((tab) => tab.name === 'blobview' && tab.tab_parent_id === '0')
  const tier = {
    ...first,
    tab_id: '9000',
    tab_parent_id: '0',
    name: 'tier',
    label: 'Long',
    tab_blob: '',
  }
  const children = Array.from({ length: longList }, (_, index) => ({
    ...tier,
    name: 'blobview',
    tab_id: String(10_000 + index),
    tab_parent_id: '9000',
    label: `Row ${index + 1}`,
  }))
  const body = { tabs: [first, tier, ...children] }
  await control('answer', { path: 'getTabs.php', body })
  const phone = await openPhone()
  await openReady(phone)
  const time = await tapAndDraw(phone, '.x-tab:nth-child(2)')
  await phone.close()
  await control('restore')
  return time
}

async function openReady(phone) {
  await phone.go(`${player}/${app}/`)
  while (!(await phone.evaluate(() => globalThis.app?.isReady))) await wait(100)
  await wait(1500)
}

/** From the tap to the first frame that shows its result. */
function tapAndDraw(phone, selector) {
  return phone.evaluate(async (target) => {
    const start = performance.now()
    document.querySelector(target).click()
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
    return performance.now() - start
  }, selector)
}

function openPhone(line = {}) {
  return browser.openPhone({ ...slowPhone, ...line })
}

async function serveBarePage() {
  const urls = ['getAppearance.php', 'getAbout.php', 'getTabs.php'].map(
    (path) => `${services}/services/${path}?appcode=${app}`,
  )
  const html = `<!doctype html><title>Bare</title><script type="module">
    for (const url of ${JSON.stringify(urls)}) await (await fetch(url)).json()
    globalThis.isDone = true
  </script>`
  const page = createServer((_request, response) => response.setHeader('content-type', 'text/html').end(html))
  page.listen(0, '127.0.0.1')
  await once(page, 'listening')
  return { server: page, address: `http://127.0.0.1:${page.address().port}/` }
}

async function control(order, body = {}) {
  await fetch(`${services}/control/${order}`, { method: 'POST', body: JSON.stringify(body) })
}

async function repeat(measure) {
  const results = []
  for (let run = 0; run < runs; run++) results.push(await measure())
  return results
}

function median(values) {
  return Math.round([...values].sort((a, b) => a - b)[Math.floor(values.length / 2)])
}

function print(name, value) {
  console.log(`${name.padEnd(40)}${value.padStart(10)}`)
}
