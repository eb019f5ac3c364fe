import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { startServices, type Services } from '../builder/client.ts'
import { root } from '../scripts/install.mjs'
import { IPhone } from './iPhone.ts'
import { scrollUp } from './pageScripts.ts'

// The main jobs in the engine of iPhones. What no engine does differently is tested beside this file, in Chromium.

let services: Services
let phone: IPhone

beforeAll(async () => {
  services = await startServices(process.env.PLAYER_DIST ?? join(root, 'dist'))
  phone = await IPhone.start()
})

afterEach(async ({ task }) => {
  if (task.result?.state === 'fail') await phone.picture(`failed-${task.name.replace(/\W+/g, '-')}`)
  await services.reset()
  expect(await phone.errors()).toEqual([])
})

afterAll(async () => {
  await phone.stop()
  await services.stop()
})

async function start(app: string): Promise<void> {
  await phone.open(`${services.player}/${app}/`)
  const isReady = () => Boolean((globalThis as { app?: { isReady?: unknown } }).app?.isReady)
  await expect.poll(() => phone.evaluate(isReady)).toBe(true)
}

const shows = (text: string) => expect.poll(() => phone.text()).toContain(text)

/** These open something in front of the other tabs. */
const closable = ['webview', 'mrw_training', 'mrw_fooddiary']

test('each kind of tab opens', async () => {
  // Charts have their place on the bar.
  const areas = new Set(['charts', ...readdirSync(join(root, 'builder/areas'))])
  const documents = await Promise.all([...areas].map((area) => services.document(`wrenfold-${area}`, 'tabs')))
  const open = { tab_parent_id: '0', tab_locked: '0' }
  const kinds = new Map(documents.flatMap(({ tabs }) => tabs).map((tab) => [tab.name, { ...tab, ...open }]))
  // They open nothing.
  kinds.delete('contacts')
  const tabs = [...kinds.values()]
  await services.change('cafe', { tabs })
  await start('cafe')
  for (const [position, { name, label = '' }] of tabs.entries()) {
    const isOnBar = position < 4
    if (!isOnBar) await phone.tap('More')
    await phone.tap(label)
    if (closable.includes(name)) await phone.tap('Cancel')
    else if (!isOnBar) await expect.poll(() => phone.title(), { message: label }).not.toBe('Wrenfold Café')
  }
})

test('a dish is ordered', async () => {
  const treat = 'This month’s treat'
  const tabs = [
    { tab_id: '1', name: 'menu', label: 'Menu' },
    { tab_id: '2', name: 'cart', label: 'Order' },
    { tab_id: '3', name: 'blobview', label: 'Regulars', tab_locked: '1', tab_blob: treat },
    { tab_id: '4', name: 'account', label: 'Account' },
  ]
  await services.change('wrenfold-ordering', { tabs })
  await start('wrenfold-ordering')
  await phone.tap('Regulars')
  await phone.tap('Username')
  await phone.type('ann@wrenfold.example')
  await phone.tap('Password')
  await phone.type('teacake')
  await phone.tap('Login')
  await shows(treat)

  for (const name of ['Menu', 'Cakes', 'Add Cheese scone', 'Order', 'Checkout']) await phone.tap(name)
  const firstTime = () => document.querySelector('.timeslot_item:not(.unavailable)')?.textContent.trim()
  await expect.poll(() => phone.evaluate(firstTime)).toBeTruthy()
  await phone.tap((await phone.evaluate(firstTime)) ?? '')
  await phone.tap('Cash')
  await shows('We have your order')
  expect(await services.requests('sendOrder.php')).toHaveLength(1)
})

test('a form sends numbers, and none that can’t be read', async () => {
  await start('wrenfold-forms')
  await phone.tap('Book a Table')
  await phone.tap('Name*')
  await phone.type('Ann')
  await phone.tap('E-mail*')
  await phone.type('ann@wrenfold.example')
  await phone.tap('With a cake')
  await phone.tap('Candles')
  await phone.type('10-12')
  await phone.tap('Ask for a table')
  await shows('Enter a number')
  const backspace = '\uE003'
  await phone.type(`${backspace.repeat(5)}-7`)
  await phone.tap('Ask for a table')
  await shows('Thank you')
  const sent = await services.requests('sendForm.php')
  expect(sent.map(({ form }) => form.candles)).toEqual(['-7'])
})

test('the first tap behind the typing sends a message', async () => {
  await start('wrenfold-messages-side')
  await phone.tap('Menu')
  await phone.tap('Ask Us')
  await phone.tap('Send a message...')
  await phone.type('Are you open?')
  await phone.tap('Send')
  await shows('Are you open?')
})

test('a page that has slept wakes without the cart that was ordered meanwhile', async () => {
  await start('wrenfold-ordering')
  for (const name of ['Menu', 'Cakes', 'Add Cheese scone', 'Order']) await phone.tap(name)
  await shows('Cheese scone')
  // Pages that are steered don't sleep: this is what they hear.
  await phone.evaluate(() => {
    dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
    localStorage.removeItem('app_wrenfold-ordering_takeaway_OrderCreated')
    dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  })
  await shows('Your cart is empty.')
})

test('a long list stands still under the finger that scrolls it up after a record', async () => {
  await start('wrenfold-forms')
  await expect.poll(() => phone.evaluate(() => 'createViewDataPanel' in globalThis)).toBe(true)
  await phone.evaluate(() => {
    const player = globalThis as unknown as { createViewDataPanel(title: string, options: object): void }
    const data = Array.from({ length: 300 }, (_, position) => ({
      item: { what: `Loaf ${position}`, notes: 'with seeds '.repeat(position % 20) },
    }))
    player.createViewDataPanel('Bakes', {
      dataObject: { data },
      template: '<b>{item.what}</b> <span>{item.notes}</span>',
    })
  })
  const scrollDown = () => {
    const rows = document.querySelectorAll('.view_listitem')
    rows[rows.length - 1]?.scrollIntoView()
    return rows.length
  }
  await expect.poll(() => phone.evaluate(scrollDown)).toBe(300)
  await phone.tap('Loaf 250')
  await phone.tap('Back')
  await expect.poll(() => phone.title()).toBe('Bakes')
  expect(await phone.evaluate(scrollUp)).toEqual([])
})
