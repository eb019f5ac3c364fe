import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

const activeTab = (page: Page, name: string) => page.getByRole('tab', { name, selected: true }).waitFor()

const home = { tab_id: '101', name: 'index', label: 'Home' }

test('tiles and pictures lead into the app', async () => {
  const player = await stage.player()
  const { page } = player
  // The pictures would turn by themselves while the test goes on.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.reload()
  await player.ready()
  await player.swipe(page.locator('.home-carousel'), 'left')
  const second = page.locator('.home-carousel .card1')
  await expect.poll(async () => (await second.boundingBox())?.x).toBe(0)
  // The page counts taps again once it has let go of the movement.
  await expect.poll(() => second.evaluate(({ style }) => style.transform)).toBe('')
  await activeTab(page, 'Home')
  await second.tap({ position: { x: 180, y: 400 } })
  await activeTab(page, 'This week')

  await page.getByRole('tab', { name: 'Home' }).tap()
  await page.getByRole('link', { name: 'What’s on' }).tap()
  await activeTab(page, 'What’s on')
})

test('the news opens from its ticker and stays open until it is closed', async () => {
  const newsRecords = [
    { headline: 'Fish & <b>chips</b>', content_text: 'From <noon>' },
    { headline: 'New menu', content_action: { type: 'open_tab', tab_id: 102 } },
    { headline: 'Mondays', content_text: 'The bakers have a rest. '.repeat(8) },
  ]
  const { page } = await stage.player({
    tabs: [
      { ...home, tab_blob_data: { newsTicker: { newsRecords } } },
      { tab_id: '102', name: 'blobview', label: 'This week' },
    ],
  })
  const ticker = page.locator('.home_news_ticker')
  const news = page.getByRole('dialog', { name: 'News' })

  await ticker.tap()
  const marked = news.locator('.highlighted')
  await expect.poll(() => marked.innerText()).toBe('Fish & <b>chips</b>\nFrom <noon>')
  // All of it is on the screen while there is room.
  const unseen = await news.locator('.mas_list').evaluate(({ parentElement: frame }) => {
    return frame!.scrollHeight - frame!.clientHeight
  })
  expect(unseen).toBeLessThanOrEqual(1)
  await news.getByText('From <noon>').tap()
  await news.getByText('New menu').tap()
  await activeTab(page, 'This week')
  await news.getByRole('button', { name: 'Close' }).tap()
  await news.waitFor({ state: 'detached' })

  await page.getByRole('tab', { name: 'Home' }).tap()
  await page.setViewportSize({ width: 375, height: 380 })
  await ticker.tap()
  await news.waitFor()
  // A sheet keeps off the edges of a low window.
  expect((await news.boundingBox())!.height).toBeLessThanOrEqual(260)
  await page.keyboard.press('Escape')
  await news.waitFor({ state: 'detached' })
})

test('transparent bars lie over the home tab and beside all others', async () => {
  const appearance = { headerbar_style: 'transparent', tabbar_style: 'transparent' }
  const { page } = await stage.player({ appearance })
  const place = async () => {
    const { y, height } = (await page.locator('.x-tabpanel > .x-panel-body').boundingBox())!
    return [y, y + height]
  }
  const overAll = [0, 667]
  const between = [40, 608]

  expect(await place()).toEqual(overAll)
  const tile = (await page.getByRole('link', { name: 'This week' }).boundingBox())!
  expect(tile.y).toBeGreaterThan(40)
  await page.getByRole('tab', { name: 'This week' }).tap()
  await expect.poll(place).toEqual(between)
  await page.getByRole('tab', { name: 'Home' }).tap()
  await expect.poll(place).toEqual(overAll)

  // A link to the page that is on show changes nothing, also not later.
  await page.evaluate("changetotab('101')")
  await page.waitForTimeout(500)
  expect(await place()).toEqual(overAll)
})

test('people with an iPhone are asked about tracking, once', async () => {
  const player = await stage.player({ phone: 'iOS', tabs: [{ ...home, ios_tracking_alert: true }] })
  const { page } = player
  const question = page.getByRole('dialog', { name: 'Allow "Wrenfold" to track your activity' })
  await question.getByRole('button', { name: 'Ask App Not To Track' }).tap()
  await question.waitFor({ state: 'detached' })
  await page.reload()
  await player.ready()
  await page.waitForTimeout(1000)
  expect(await question.count()).toBe(0)
})
