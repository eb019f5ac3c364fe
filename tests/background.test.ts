import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { AnalyticsQueue } from '../src/services/analytics.ts'
import type { UserSession } from '../src/services/session.ts'
import { setStage } from './harness.ts'

interface Names {
  vl: { Analytics: AnalyticsQueue; login: { userSession: UserSession } }
}

interface StoredEvent {
  _data: { label?: string }
  _retry_attempts: number
  _nextRunTime: number
}

const stage = setStage()

const track = (page: Page, label: string) =>
  page.evaluate((text) => (globalThis as unknown as Names).vl.Analytics.trackLoyaltyOfferView(text, 1), label)

const labels = async () =>
  (await stage.services.events())
    .map(({ label }) => label)
    .filter((label) => String(label).startsWith('Test'))

/** Waits until an event has failed and lies in the store for some seconds: one that is on its way ends with its page. */
const rests = (page: Page, label: string) =>
  page.waitForFunction((text) => {
    const queues = Object.keys(localStorage).filter((key) => key.includes('ajaxQueue_'))
    const items = queues.flatMap((key) => JSON.parse(localStorage[key] as string) as StoredEvent[])
    const item = items.find(({ _data }) => _data.label === text)
    return item && item._retry_attempts > 0 && item._nextRunTime > Date.now() + 3000
  }, label)

test('usage events arrive once, over a lost connection, a reload and a second tab', async () => {
  const player = await stage.player()
  const { page, context } = player
  const other = await stage.player('wrenfold', { context })
  await stage.services.answer({ path: 'event.php', drop: true })
  await track(page, 'Test 1')
  await track(other.page, 'Test 2')
  await rests(page, 'Test 2')
  await other.page.close()
  await rests(page, 'Test 1')
  await page.reload()
  await player.ready()
  await stage.services.restore()
  // Each failure doubles the pause, and a busy machine has had several.
  await expect.poll(labels, { timeout: 100_000 }).toHaveLength(2)
  await page.waitForTimeout(3000)
  expect((await labels()).sort()).toEqual(['Test 1', 'Test 2'])
})

test('two tabs share a login, one refresh of its token, and the logout', async () => {
  const player = await stage.player()
  const { page, context } = player
  const login = () =>
    new Promise((resolve) => {
      const { userSession } = (globalThis as unknown as Names).vl.login
      const details = { username: 'ann@wrenfold.example', password: 'teacake' }
      void userSession.doLogin(details, { onLoginSuccess: () => resolve(true) })
    })
  await page.evaluate(login)
  const other = (await stage.player('wrenfold', { context })).page
  const isExpired = () => (globalThis as unknown as Names).vl.login.userSession.isAccessTokenExpired()
  await page.evaluate(() =>
    (globalThis as unknown as Names).vl.login.userSession.change({
      userAccessTokenExpiry: '2001-01-01',
    }),
  )
  await expect.poll(() => other.evaluate(isExpired)).toBe(true)
  const refresh = () => (globalThis as unknown as Names).vl.login.userSession.refreshAccessToken()
  expect(await Promise.all([page.evaluate(refresh), other.evaluate(refresh)])).toContain(true)
  expect(await stage.services.requests('refreshAccessToken.php')).toHaveLength(1)

  const proof = () => (globalThis as unknown as Names).vl.login.userSession.getAuthString()
  expect(await page.evaluate(proof)).toMatch(/^VMFQAV:access-/)
  await expect.poll(() => other.evaluate(proof)).toBe(await page.evaluate(proof))
  await other.evaluate(() => (globalThis as unknown as Names).vl.login.userSession.clearSession())
  await expect.poll(() => page.evaluate(proof)).toBe('')
  await page.reload()
  await player.ready()
  expect(await page.evaluate(proof)).toBe('')
})
