import { expect, test } from 'vitest'
import { agents, setStage, type Player } from './harness.ts'

const stage = setStage()

const button = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true })
const shows = ({ page }: Player, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).last().waitFor()

/** How far the radio has played, in seconds; 0 while it is silent. */
const heard = ({ page }: Player) =>
  page.evaluate(() => {
    const { __streamingAudioPlayer: player } = globalThis as {
      __streamingAudioPlayer?: { _audio?: HTMLAudioElement }
    }
    return player?._audio?.currentTime ?? 0
  })

test('the radio plays on behind other tabs, changes the station, and starts again after it was off air', async () => {
  const player = await stage.player('wrenfold-media')
  const { page } = player
  await player.open('Mill Radio')
  await button(player, 'Pause').waitFor()
  await shows(player, /Loft Band|Nell Ashby/)
  await player.open('Films')
  const before = await heard(player)
  await expect.poll(() => heard(player)).toBeGreaterThan(before)
  await player.open('Mill Radio')
  expect(await page.getByText('Starting Stream').isVisible()).toBe(false)
  expect(await heard(player)).toBeGreaterThan(before)

  await player.open('Night Tide')
  await shows(player, 'Slack Water - The Ferrymen')
  await button(player, 'Pause').waitFor()
  expect(await page.evaluate(() => document.querySelectorAll('audio').length)).toBe(0)

  await player.back()
  await player.offline()
  await player.open('Mill Radio')
  await button(player, 'Start').waitFor()
  await player.online()
  await button(player, 'Start').tap()
  await button(player, 'Pause').waitFor()
  await button(player, 'Pause').tap()
  await button(player, 'Start').waitFor()
  expect(await heard(player)).toBe(0)
})

test('a station that was opened twice can be stopped from either screen', async () => {
  const station = (name: string) =>
    JSON.stringify([{ other_stream: `${stage.services.address}/services/radio/stream/${name}` }])
  const more = { tab_id: '3', name: 'streaming', label: 'Other', url: station('mill') }
  const radio = { tab_id: '2', name: 'streaming', label: 'Radio', url: station('mill') }
  // Other phones have an address of their own, which may be the only one.
  const player = await stage.player({ tabs: [radio, ...pages(5), more], userAgent: agents.iOS })
  await player.open('Radio')
  await button(player, 'Pause').waitFor()
  await player.page.evaluate(() => {
    const page = globalThis as unknown as {
      showWidget(tab: object): void
      json_Tab_buf: { tabs: { label: string }[] }
    }
    page.showWidget(page.json_Tab_buf.tabs.find(({ label }) => label === 'Other')!)
  })
  await button(player, 'Pause').last().waitFor()
  await player.back()
  await button(player, 'Pause').tap()
  await button(player, 'Start').waitFor()
  expect(await heard(player)).toBe(0)
  await button(player, 'Start').tap()
  await button(player, 'Pause').waitFor()
})

const pages = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ tab_id: `5${at}`, name: 'blobview' }))

test.each([
  ['on the bar', pages(1), []],
  ['in the more list', pages(6), []],
  ['that comes first', [], [{ tab_id: '9', name: 'index' }]],
])('a locked station %s is silent until somebody has logged in', async (_place, before, behind) => {
  const url = JSON.stringify([{ other_stream: `${stage.services.address}/services/radio/stream/mill` }])
  const radio = { tab_id: '2', name: 'streaming', label: 'Radio', tab_locked: '1', url }
  const player = await stage.player({ tabs: [...before, radio, ...behind] })
  const { page } = player
  if (before.length > 3) await page.getByRole('tab', { name: 'More' }).tap()
  if (behind.length === 0) await page.getByText('Radio').filter({ visible: true }).last().tap()
  await page.getByLabel('Username').waitFor()
  await page.waitForTimeout(1500)
  expect(await heard(player)).toBe(0)
  await player.logIn()
  if (behind.length > 0) await player.open('Radio')
  await button(player, 'Pause').waitFor()
  await page.evaluate('logout_clear_list("yes")')
  expect(await heard(player)).toBe(0)
})

test('videos are found by category and by name, play on a page of their own, and end with it', async () => {
  const player = await stage.player('wrenfold-media')
  const { page } = player
  const film = page.locator('.videoWebPlayer video')
  const isRunning = () => film.evaluate((one: HTMLVideoElement) => one.currentTime > 0)
  const row = (name: string) => page.locator('.x-list-row:visible', { hasText: name }).last()
  await player.open('Mill Radio')
  await button(player, 'Pause').waitFor()
  await player.open('Films')
  const search = page.getByLabel('Search')
  await search.fill('B')
  await row('By the water').waitFor()
  await search.fill('sOuP')
  await row('Soup of the day').tap()
  await expect.poll(isRunning).toBe(true)
  expect(await heard(player)).toBe(0)
  await player.back()
  await film.waitFor({ state: 'detached' })
  await button(player, 'Clear').tap()

  await row('By the water').tap()
  await row('How the mill wheel turns').tap()
  await expect.poll(isRunning).toBe(true)
  await player.back()
  await row('A film that was taken away').tap()
  await button(player, 'Try Again').waitFor()
  await player.back()
  await player.back()

  await row('From our kitchen').tap()
  await page.getByLabel('Search').last().fill('beg')
  await row('Bread for beginners').tap()
  await shows(player, 'Open In Browser')
})

test('the owner’s content plays videos in their place, and sound files in the phone’s own player', async () => {
  const player = await stage.player('wrenfold-media')
  const { page } = player
  await player.open('Watch and Cook')
  const film = page.locator('.videoTag video')
  const play = () => film.evaluate((one: HTMLVideoElement) => one.play())
  const isSilent = () => film.evaluate((one: HTMLVideoElement) => one.paused)
  await play()
  await page.locator('.youtubevideo[data-viur]').tap()
  await page.locator('.videoWebPlayer video').waitFor()
  expect(await isSilent()).toBe(true)
  await player.back()
  await play()
  await player.back()
  expect(await isSilent()).toBe(true)

  const phone = await stage.player('wrenfold-media', {
    phone: 'Android',
    before: () =>
      fakePhone!.add({
        media: { create: () => ({ play() {}, stop() {}, release() {} }) },
        videoPlayer: { show: null },
      }),
  })
  await phone.open('Watch and Cook')
  await phone.page.locator('.youtubevideo[data-viur]').tap()
  await phone.page.getByText('Hear the kitchen sing').tap()
  await button(phone, 'Play').tap()
  await button(phone, 'Stop').waitFor()
  await phone.phoneBack()
  await button(phone, 'Stop').waitFor({ state: 'hidden' })
  const calls = await phone.page.evaluate(() => fakePhone!.calls.map(([name]) => name))
  expect(calls).toEqual(expect.arrayContaining(['videoPlayer.show', 'media.create']))
})

test('feeds bring their posts page by page, and keep them without a connection', async () => {
  await stage.services.answer({ path: 'pageInfo.php', status: 500, times: 1 })
  const player = await stage.player('wrenfold-media')
  const { page } = player
  await player.open('Our Page')
  await shows(player, 'Sorry, this feed is not available')
  await button(player, 'Try Again').tap()
  await shows(player, '1204')
  const post = (text: string) => page.locator('.social_post:visible', { hasText: text })
  expect(await post('We have painted the door').count()).toBe(0)
  await post('High water').scrollIntoViewIfNeeded()
  await post('We have painted the door').waitFor()
  expect(await post('anything to show').count()).toBe(0)
  await post('High water').getByRole('button').tap()
  await shows(player, 'Open In Browser')
  await button(player, 'Cancel').tap()

  await player.offline()
  await page.locator('.social_feed:visible > .x-panel-body').evaluate((body) => body.scrollTo(0, 0))
  await player.swipe(post('first loaves'), 'down')
  await post('first loaves').waitFor()
  await shows(player, '1204')

  // A pull of the more list brings new posts, too.
  await player.online()
  await stage.services.answer({
    path: 'pageFeed.php',
    body: { data: [{ message: 'The ferry is back' }] },
  })
  await page.getByRole('tab', { name: 'More' }).tap()
  await player.swipe(page.locator('.more_panel:visible'), 'down')
  await player.open('Our Page')
  await post('The ferry is back').waitFor()
})

test('a retweet shows whose words it is, and tabs of the same name have accounts of their own', async () => {
  const player = await stage.player('wrenfold-media')
  const { page } = player
  await player.open('More')
  const tabs = page.locator('.x-list-row:visible', { hasText: 'Short News' })
  await tabs.first().tap()
  await shows(player, '@wrenfold')
  const retweet = page.locator('.is_retweet')
  expect(await retweet.locator('.title').textContent()).toBe('Little Harrowby Parish')
  await retweet.getByText('Retweeted by @wrenfold').waitFor()
  await player.back()
  await page.waitForTimeout(500)
  await tabs.last().tap()
  await shows(player, 'Tea & cake')
  await shows(player, '@harrowby')
})
