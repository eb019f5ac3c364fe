import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()
const outside = 'https://outside.example/'

/** Opens a page as a feature does; its hooks write to `told`. */
async function open(page: Page, options: Record<string, unknown>): Promise<void> {
  await page.evaluate((given) => {
    const { vl } = globalThis as unknown as { vl: { native: { browser: { open(options: object): void } } } }
    const told: string[] = []
    Object.assign(globalThis, { told })
    vl.native.browser.open({
      ...given,
      onLocationChange: (url: string) => told.push(url),
      onClose: () => told.push('closed'),
    })
  }, options)
}

test('a page outside opens in a window of its own, once the user agrees', async () => {
  const player = await stage.player()
  const { page, context } = player
  await context.route(`${outside}**`, (route) => route.fulfill({ contentType: 'text/html', body: 'Outside' }))
  await page.evaluate((url) => {
    const link = document.createElement('a')
    link.textContent = 'Supplier'
    link.href = '#'
    link.style.cssText = 'position: fixed; inset: 200px auto auto 100px; z-index: 9'
    link.setAttribute('onclick', `openChildBrowser('${url}'); return false`)
    document.body.append(link)
  }, outside)
  await page.getByText('Supplier').tap()
  await page.getByText('This will open in your browser, would you like to continue?').waitFor()
  await page.waitForTimeout(300)
  await player.picture('browser-prompt')
  await page.getByRole('button', { name: 'Cancel' }).tap()
  expect(context.pages()).toHaveLength(1)

  await page.getByText('Supplier').tap()
  const opened = context.waitForEvent('page')
  await page.getByRole('button', { name: 'OK' }).last().tap()
  await (await opened).waitForURL(outside)
  expect(context.pages()).toHaveLength(2)
})

test.each(['wrenfold', 'wrenfold-side'])('an overlay in %s reports where it is until Done', async (app) => {
  const player = await stage.player(app)
  const { page } = player
  const body = `<meta name="viewport" content="width=device-width"><h1>Book a table</h1><a href="/2">Next</a>
    <script>parent.postMessage({ event: 'browserLocationChange', url: location.href }, '*')</script>`
  await page.route(`${outside}**`, (route) => route.fulfill({ contentType: 'text/html', body }))
  await open(page, { url: outside, mode: '_overlay' })
  // Only the page itself may say where it is.
  await page.evaluate(`postMessage({ event: 'browserLocationChange', url: 'elsewhere' }, '*')`)
  const frame = page.frameLocator('iframe[title="Web page"]')
  await frame.getByRole('link', { name: 'Next' }).tap()
  await page.waitForFunction('told.length === 2')
  await player.picture(`browser-overlay-${app}`)
  await page.getByRole('button', { name: 'Done' }).tap()
  expect(await page.evaluate('told')).toEqual([outside, `${outside}2`, 'closed'])
  expect(await page.locator('iframe').count()).toBe(0)
})

test('the phone shows pages in its own browser', async () => {
  const { page } = await stage.player({ phone: 'Android' })
  await open(page, { url: 'outside.example/menu.pdf' })
  const opened = () =>
    page.evaluate(() => fakePhone!.calls.find(([name]) => name === 'childBrowser.showWebPage'))
  await expect.poll(opened).toBeTruthy()
  const [, url, options] = (await opened())!
  expect(url).toMatch(/\/viewer\?url=http%3A%2F%2Foutside\.example%2Fmenu\.pdf&appcode=wrenfold$/)
  expect(options).toMatchObject({ mode: '_overlay', headers: { 'X-APP-DEVICE-UUID': 'fake-phone' } })
  await page.evaluate('closeBrowser()')
  await expect.poll(() => page.evaluate('told')).toEqual(['closed'])
})
