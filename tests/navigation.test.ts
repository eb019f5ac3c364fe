import { expect, test } from 'vitest'
import type { Tab } from '../src/core/types.ts'
import { agents, setStage, type Player } from './harness.ts'

const stage = setStage()

const see = (player: Player, title: string) => expect.poll(() => player.title()).toBe(title)

test('in side navigation pages replace each other, and what opens from them leads back', async () => {
  const player = await stage.player('wrenfold-side', { userAgent: agents.Android })
  const { page } = player
  await see(player, 'Home')
  await player.open('Recipes', 'Roast tomato soup')

  // Android's key does nothing here, and never leaves the app.
  for (let press = 0; press < 3; press++) {
    await player.phoneBack()
    await page.waitForTimeout(100)
  }
  await see(player, 'Roast tomato soup')

  // Two quick taps go one step back, and don't open the menu below.
  await player.tapTwice(page.getByRole('button', { name: 'Back' }).last(), 100)
  await see(player, 'Recipes')
  const menu = page.locator('.side_menu_list:visible')
  expect(await menu.count()).toBe(0)

  await page.locator('.button-burger:visible').last().tap()
  await menu.waitFor()
  await page.keyboard.press('Escape')
  await menu.waitFor({ state: 'hidden' })

  await player.open('Our story')
  await page.reload()
  await player.ready()
  await see(player, 'Our story')
})

test("Android's way back closes what is open, then asks, then leaves; links into the page are none", async () => {
  const player = await stage.player({ userAgent: agents.Android })
  const { page } = player
  const question = page.getByText('Press the back button again to exit.').last()

  await page.evaluate("selectTab(161); location.hash = 'part'")
  await see(player, 'Lemon and thyme drizzle')
  await page.waitForTimeout(300)
  await see(player, 'Lemon and thyme drizzle')
  await page.evaluate("vl.ui.alert('Sold out')")
  await page.getByRole('alertdialog').waitFor()
  await player.phoneBack()
  await page.locator('.x-messagebox').waitFor({ state: 'detached' })
  await see(player, 'Lemon and thyme drizzle')

  // The user is where the page was opened from, also after a reload.
  await player.phoneBack()
  await page.getByRole('button', { name: 'Allergens' }).waitFor()
  await page.reload()
  await player.ready()
  await page.getByRole('tab', { name: 'More', selected: true }).waitFor()
  await see(player, 'Wrenfold Café')

  await player.phoneBack()
  await question.waitFor()
  await page.getByRole('button', { name: 'Cancel' }).tap()
  await player.phoneBack()
  await question.waitFor()
  await player.phoneBack()
  await page.waitForURL('about:blank')
})

test('a page over the home tab makes room for another tab, and gives the see-through bars back', async () => {
  const appearance = { headerbar_style: 'transparent', tabbar_style: 'transparent' }
  const player = await stage.player({ appearance, userAgent: agents.Android })
  const { page } = player
  const top = async () => (await page.locator('.x-tabpanel > .x-panel-body').boundingBox())!.y
  const openStory = async () => {
    await page.evaluate('changetotab(105)')
    await see(player, 'Our story')
    await expect.poll(top).toBe(40)
  }
  await openStory()
  await player.phoneBack()
  await expect.poll(top).toBe(0)
  await openStory()
  await page.getByRole('tab', { name: 'Home' }).tap()
  await expect.poll(top).toBe(0)

  await openStory()
  await player.open('What’s on', 'Workshops')
  await player.back()
  await page.getByRole('button', { name: 'Workshops' }).waitFor()
})

test('going back from the login of a locked tab leads to the page that was open', async () => {
  const labels = ['Open', 'Club', 'News', 'Team', 'Jobs', 'Press', 'Story']
  const tabs = labels.map((label, index) => ({
    tab_id: String(index + 1),
    name: 'blobview',
    label,
    tab_blob: label,
    tab_locked: label === 'Club' ? '1' : '0',
  }))
  const player = await stage.player({ tabs })
  // It is in the more list, so it opens over the first tab.
  await player.page.evaluate('changetotab(7)')
  await see(player, 'Story')
  await player.page.getByRole('tab', { name: 'Club' }).tap()
  await player.page.getByLabel('Username').waitFor()
  await player.back()
  await see(player, 'Story')
})

test('a page around the player opens tabs and is told which one is on show', async () => {
  const context = await stage.browser.newContext({ viewport: { width: 400, height: 700 } })
  const host = await context.newPage()
  await host.goto(`${stage.services.player}/host`)
  await host.evaluate(() => {
    const told: unknown[] = []
    window.addEventListener('message', ({ data }: MessageEvent<{ tabId?: string }>) =>
      told.push(data.tabId && String(data.tabId)),
    )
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

test('a phone that shows the same pages all day keeps none of them in memory', async () => {
  const { page, context } = await stage.player('wrenfold-forms', { userAgent: agents.Android })
  const client = await context.newCDPSession(page)
  await client.send('Performance.enable')
  /** Opens a form that many times, and counts the elements and texts that are still there. */
  const nodesAfter = async (times: number) => {
    await page.evaluate(async (times) => {
      const shell = globalThis as unknown as { showWidget(tab: object): void; json_TabInfo: { tabs: Tab[] } }
      const tab = shell.json_TabInfo.tabs.find(({ name }) => name === 'form')!
      const pause = () => new Promise((resolve) => setTimeout(resolve, 700))
      for (; times > 0; times--) {
        shell.showWidget(tab)
        await pause()
        history.back()
        await pause()
      }
    }, times)
    await client.send('HeapProfiler.collectGarbage')
    const { metrics } = await client.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'Nodes')!.value
  }
  const before = await nodesAfter(3)
  expect(await nodesAfter(4)).toBeLessThan(before + 1000)
})
