import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

/** Ways to act that a text may try: as markup, out of an attribute, by a link, and encoded. */
const hostile = `<b>Written outside</b>
  <img src="x" onerror="harm()"><svg onload="harm()"></svg><script>harm()</script>
  <a href="javascript:harm()">Tap</a><iframe srcdoc="<script>parent.harm()</script>"></iframe>
  "'><img src=x onerror=harm()> &lt;img src=x onerror=harm()&gt;`

const shown = ({ page }: Player) => page.getByText('Written outside').filter({ visible: true }).first()
const row = (name: string) => (player: Player) =>
  player.page.locator('.x-list-row:visible', { hasText: name }).first().tap()

interface Place {
  app: string
  tab: string
  /** The service's answer that outsiders have a part in. */
  path: string
  body: unknown
  /** What leads to the text, once the tab is open. */
  steps?: ((player: Player) => Promise<unknown>)[]
}

const message = {
  message_id: '2',
  message_type: 'adminMessage',
  message_attachment: hostile,
  message_body: hostile,
}
const action = {
  action_id: '1',
  action_type: 'form',
  user_fullname: hostile,
  action_datetime: '2026-01-01 10:00:00',
}
const review = { name: hostile, review: hostile, rating: hostile, timestamp: hostile, device_id: hostile }

const places: Record<string, Place> = {
  'a customer’s name': { app: 'wrenfold-owner', tab: 'Orders', path: 'userActions.php', body: [action] },
  'an order': {
    app: 'wrenfold-owner',
    tab: 'Orders',
    path: 'getAction.php',
    body: hostile,
    steps: [row('Ann Lee')],
  },
  'a message': {
    app: 'wrenfold-messages',
    tab: 'Ask Us',
    path: 'getMessage.php',
    body: { messages: [message] },
  },
  'a news feed': {
    app: 'wrenfold-content',
    tab: 'Village news',
    path: 'getRssFeedJson.php',
    body: { success: true, entries: [{ title: hostile, content: hostile, link: 'javascript:harm()' }] },
    steps: [row('Written outside')],
  },
  'a post': {
    app: 'wrenfold-media',
    tab: 'Our Page',
    path: 'pageFeed.php',
    body: { data: [{ message: hostile, name: hostile, caption: hostile, from: { name: hostile } }] },
  },
  'a tweet': {
    app: 'wrenfold-media',
    tab: 'Short News',
    path: 'userTimeline.php',
    body: [{ text: hostile, user: { name: hostile, screen_name: hostile } }],
  },
  'a review': {
    app: 'wrenfold-content',
    tab: 'All pictures',
    path: 'review.php',
    body: [review],
    steps: [
      ({ page }) => page.getByRole('button', { name: 'First loaves' }).first().tap(),
      ({ page }) => page.getByText('No Reviews').tap(),
    ],
  },
}

test.each(Object.entries(places))('%s can not act in the player', async (_name, place) => {
  await stage.services.answer({ path: place.path, body: place.body })
  const player = await stage.player(place.app, {
    before: 'globalThis.harm = () => { globalThis.harmed = true }',
  })
  const { page } = player
  await player.open(place.tab)
  for (const step of place.steps ?? []) await step(player)
  await shown(player).waitFor()
  await page.waitForTimeout(300)
  const armed = page.locator('[onerror*=harm], [onload*=harm], a[href^="javascript:harm"], iframe[srcdoc]')
  expect([await page.evaluate('globalThis.harmed'), await armed.count()]).toEqual([undefined, 0])
})

test.each([
  ['a message', 'wrenfold-messages', 'Ask Us', 'Tap to view'],
  ['a post', 'wrenfold-media', 'Our Page', 'Roast squash soup'],
  ['a tweet', 'wrenfold-media', 'Short News', 'See http://outside.example'],
])('the page behind %s hears nothing of the user', async (_name, app, tab, link) => {
  const file = { ...message, message_body: 'Here', message_attachment: 'https://outside.example/a.html' }
  if (tab === 'Ask Us') await stage.services.answer({ path: 'getMessage.php', body: { messages: [file] } })
  const tweet = { text: 'See\nhttp://outside.example/a', user: { name: 'Parish' } }
  if (tab === 'Short News') await stage.services.answer({ path: 'userTimeline.php', body: [tweet] })
  const player = await stage.player(app, { phone: 'Android', stored: { user_email: 'ann@wrenfold.example' } })
  const { page } = player
  await player.open(tab)
  await page.getByText(link).filter({ visible: true }).first().tap()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  const call = () =>
    page.evaluate(() => fakePhone!.calls.find(([name]) => name === 'childBrowser.showWebPage'))
  await expect.poll(call).toBeTruthy()
  expect((await call())?.[2]).toHaveProperty('headers', {})
})
