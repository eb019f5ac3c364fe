import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

/** Areas of the samples, which together have a tab of every type. */
const areas =
  'account charts content customers directory events forms loyalty media messages ordering owner shop training vouchers'

/** One tab of each type, behind a few open ones that fill the bar. */
async function lockedTabs() {
  const lists = await Promise.all(
    areas.split(' ').map((area) => stage.services.document(`wrenfold-${area}`, 'tabs')),
  )
  const byType = new Map(lists.flatMap(({ tabs }) => tabs).map((tab) => [tab.name, tab]))
  // The first three are on the bar only; contacts open nothing.
  for (const type of ['index', 'chart', 'alerts', 'contacts', 'blobview']) byType.delete(type)
  const closed = [...byType.values(), { tab_id: '1', name: 'blobview' }, { tab_id: '2', name: 'tier' }]
  return closed.map((tab) => ({ ...tab, label: `Locked ${tab.name}`, tab_parent_id: '0', tab_locked: '1' }))
}

const open = ['3', '4', '5', '6', '7', '8'].map((tab_id) => ({
  tab_id,
  name: 'blobview',
  label: `Open ${tab_id}`,
  tab_blob: 'Open to all',
}))

interface PlayerPage {
  [road: string]: (...values: unknown[]) => unknown
}

/** Runs in the page: opens each tab by each road; gives those that were seen, or asked for no login. */
async function findGaps(tabs: { tab_id: string; name: string; label: string }[]): Promise<string[]> {
  const page = globalThis as unknown as PlayerPage
  const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))
  const roads: Record<string, (tab: (typeof tabs)[0]) => unknown> = {
    'by id': ({ tab_id }) => page.changetotab!(tab_id),
    'by type': ({ name }) => page.changetotab!(false, name),
    'with its holder': ({ tab_id }) => page.selectTab!(tab_id),
    'as a widget': ({ tab_id }) => page.showWidgetById!(tab_id),
  }
  // Some areas open the tabs of others by themselves.
  const ownRoads: typeof roads = {
    loyalty: ({ label, tab_id }) => page.CreateLoyaltyPanel!(label, tab_id, false, {}),
    event: (tab) => page.showEventsWidget!(tab),
    preferences: () => page.onPreferences!(),
  }
  const gaps: string[] = []
  for (const tab of tabs) {
    const ownRoad = ownRoads[tab.name]
    for (const [name, take] of Object.entries({ ...roads, ...(ownRoad && { 'from its area': ownRoad }) })) {
      // The open tabs are of this type.
      if (name === 'by type' && tab.name === 'blobview') continue
      let wasSeen = false
      take(tab)
      for (let look = 0; look < 4; look++) {
        const pages = document.querySelectorAll('.x-fullscreen:not(.x-tabpanel, .x-hidden-display)')
        wasSeen ||= pages.length > 0
        await pause(10)
      }
      const back = document.querySelector<HTMLElement>('#loginform .loginHeaderBar .x-button')
      if (wasSeen || !back) gaps.push(`${tab.name} ${name}: ${wasSeen ? 'seen' : 'no login'}`)
      back?.click()
      for (let wait = 0; wait < 500 && document.querySelector('#loginform'); wait++) await pause(10)
    }
  }
  return gaps
}

test('no tab type shows anything of a locked tab before the login, by whatever road', async () => {
  const tabs = await lockedTabs()
  const player = await stage.player({ tabs: [...open, ...tabs] })
  await player.page.emulateMedia({ reducedMotion: 'reduce' })
  expect(await player.page.evaluate(findGaps, tabs)).toEqual([])
})

test('after a logout nothing leads back to what was open behind the lock', async () => {
  const { tabs } = await stage.services.document('wrenfold-account', 'tabs')
  const account = tabs.filter(({ name }) => name === 'account').map((tab) => ({ ...tab, tab_parent_id: '2' }))
  const closed = { tab_id: '1', name: 'blobview', label: 'Club', tab_blob: 'Members only', tab_locked: '1' }
  const holder = { tab_id: '2', name: 'tier', label: 'Yours' }
  // Without a more list the account page has the logout.
  const player = await stage.player({ tabs: [holder, { ...closed, tab_parent_id: '2' }, ...account] })
  const { page } = player
  const secret = page.getByText('Members only')
  await page.evaluate('changetotab(1)')
  await player.logIn()
  await secret.waitFor()
  await page.evaluate(`changetotab(${account[0]!.tab_id})`)
  await player.accountPage('Details')
  await page.getByRole('button', { name: 'Logout' }).last().tap()
  await secret.waitFor({ state: 'hidden' })
  await page.waitForTimeout(1000)
  expect(await page.getByRole('button', { name: 'Back' }).filter({ visible: true }).count()).toBe(0)
  await page.evaluate('changetotab(1)')
  await page.getByLabel('Username').waitFor()
  expect(await secret.isVisible()).toBe(false)
})

test('a widget of a locked app asks for the login, and lets the user order then', async () => {
  const { tabs } = await stage.services.document('wrenfold-ordering', 'tabs')
  const home = { tab_id: '1', name: 'index', label: 'Home', tab_locked: '1' }
  const player = await stage.player('wrenfold-ordering', {
    tabs: [home, ...tabs.filter(({ name }) => name !== 'index')],
    address: '?mode=widget-ordering',
  })
  const { page } = player
  await page.getByLabel('Username').waitFor()
  expect(await page.getByRole('button', { name: 'Back' }).filter({ visible: true }).count()).toBe(0)
  await player.logIn()
  await page.getByLabel('Username').waitFor({ state: 'detached' })
  await player.picture('widget')
  await page.getByRole('tab').nth(1).tap()
  await page.getByRole('tab', { selected: true }).nth(0).waitFor()
})

test('a login that can not be drawn leaves the tab closed', async () => {
  const closed = {
    tab_id: '1',
    name: 'blobview',
    label: 'Club',
    tab_blob: 'Members only',
    tab_locked: '1',
    intro_auth_content: [{ content: 12 }],
  }
  const player = await stage.player({ tabs: [...open, closed] })
  const { page } = player
  await page.evaluate('globalThis.IntroAuth = vl.IntroAuth')
  await page.evaluate("vl.IntroAuth = class { init() { throw new Error('broken') } }")
  await page.evaluate('changetotab(1)')
  await page.getByText('Could not complete the login at this time.').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  expect(await page.getByText('Members only').count()).toBe(0)

  await page.evaluate('vl.IntroAuth = IntroAuth')
  await page.evaluate('changetotab(1)')
  await page.getByText('12', { exact: true }).waitFor()
})
