import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

const android =
  'Mozilla/5.0 (Linux; Android 13; Pixel 7) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Mobile Safari/537.36'

/** The title of the panel in front, as a person sees it. */
async function title(page: Page): Promise<string | undefined> {
  return page.evaluate(() => {
    const top = document.elementFromPoint(innerWidth / 2, 20)
    return top?.closest('.x-toolbar')?.querySelector('.x-toolbar-title')?.textContent?.trim()
  })
}

async function choose(page: Page, entry: string) {
  // One row may be tapped in a second.
  await page.waitForTimeout(1000)
  await page.locator('.button-burger:visible').last().tap()
  await page.locator('.side_menu_list').getByText(entry).tap()
  await expect.poll(() => title(page)).toBe(entry)
}

test('in side navigation pages replace each other, and their child panels lead back', async () => {
  const player = await stage.player('wrenfold-side')
  const { page } = player
  await expect.poll(() => title(page)).toBe('Home')
  await choose(page, 'Recipes')
  await page.waitForTimeout(1000)
  await page.getByText('Roast tomato soup').tap()
  await expect.poll(() => title(page)).toBe('Roast tomato soup')

  // Two quick taps go one step back, and don't open the menu below.
  const back = (await page.getByRole('button', { name: 'Back' }).last().boundingBox())!
  const tap = () => page.touchscreen.tap(back.x + 12, back.y + 12)
  await tap()
  await tap()
  await expect.poll(() => title(page)).toBe('Recipes')
  await page.waitForTimeout(600)
  expect(await page.locator('.side_menu_list:visible').count()).toBe(0)

  await choose(page, 'Our story')
  await page.reload()
  await player.ready()
  await expect.poll(() => title(page)).toBe('Our story')
})

test("Android's way back closes what is open, then asks, then leaves; links into the page are none", async () => {
  const context = await stage.browser.newContext({
    userAgent: android,
    viewport: { width: 375, height: 667 },
    hasTouch: true,
  })
  const { page } = await stage.player('wrenfold', { context })
  const back = () => page.evaluate(() => history.back())
  const question = page.getByText('Press the back button again to exit.').last()

  await page.evaluate("selectTab(161); location.hash = 'part'")
  await expect.poll(() => title(page)).toBe('Lemon and thyme drizzle')
  await page.waitForTimeout(300)
  expect(await title(page)).toBe('Lemon and thyme drizzle')
  await back()
  await expect.poll(() => title(page)).not.toBe('Lemon and thyme drizzle')
  await back()
  await question.waitFor()
  await page.getByRole('button', { name: 'Cancel' }).tap()
  await back()
  await question.waitFor()
  await back()
  await page.waitForURL('about:blank')
})

test('a page around the player opens tabs and is told which one is on show', async () => {
  const context = await stage.browser.newContext({ viewport: { width: 400, height: 700 } })
  const host = await context.newPage()
  await host.goto(`${stage.services.player}/host`)
  await host.evaluate(() => {
    const told: unknown[] = []
    window.addEventListener('message', ({ data }: MessageEvent<{ tabId?: string }>) => told.push(data.tabId))
    const frame = document.createElement('iframe')
    frame.src = '/wrenfold-external/?external-nav=1'
    frame.style.cssText = 'width: 375px; height: 660px'
    document.body.replaceChildren(frame)
    Object.assign(globalThis, { told })
  })
  const player = host.frameLocator('iframe')
  const told = () => host.evaluate('told')
  const forget = () => host.evaluate('told.length = 0')
  const open = (message: object) =>
    host.evaluate((data) => frames[0]?.postMessage({ event: 'changeToTab', ...data }, '*'), message)
  const onShow = (name: string) => player.getByRole('region', { name }).waitFor()

  await expect.poll(told).toEqual(['101', undefined])
  await forget()
  await open({ tab_id: 105 })
  await onShow('Our story')
  expect(await told()).toEqual(['more', '105'])
  await forget()
  // Its holder is on show already, with a page over it.
  await open({ tab_id: '161' })
  await onShow('Lemon and thyme drizzle')
  expect(await told()).toEqual(['more', '161'])
  await player.getByRole('button', { name: 'Back' }).last().click()
  await player.getByRole('button', { name: 'Allergens' }).waitFor()

  await open({ tab_id: 102 })
  await open({ tab_id: 162 })
  await open({ tab_id: 135 })
  await onShow('A better cup at home')
  await forget()
  await host.evaluate(() => frames[0]?.location.reload())
  await expect.poll(told).toEqual(['101', undefined, '103', '135'])
  await onShow('A better cup at home')
  await context.close()
})

test('keys reach only what is on top, and return to where they were', async () => {
  const { page } = await stage.player()
  const focused = () => page.evaluate(() => document.activeElement?.textContent?.trim())
  const around = async () => {
    const stops = new Set<string | undefined>()
    for (let count = 0; count < 12; count++) {
      await page.keyboard.press('Tab')
      stops.add(await focused())
    }
    return stops
  }
  await page.getByRole('tab', { name: 'What’s on' }).press('Enter')
  const row = page.getByRole('button', { name: 'Workshops' })
  await row.press('Enter')
  const stops = await around()
  expect(stops).toContain('A better cup at home')
  expect(stops).toContain('More')
  expect(stops).not.toContain('Sunday music')

  await page.getByRole('button', { name: 'Back' }).press('Enter')
  expect(await focused()).toBe('Workshops')
  await page.evaluate('changetotab(108)')
  await page.getByLabel('Username').waitFor()
  expect(await around()).not.toContain('More')
})
