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
  const question = page.getByText('Press the back button again to exit.')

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
