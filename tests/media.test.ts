import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

const button = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true })
const shows = ({ page }: Player, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).last().waitFor()

/** How far the radio has played, in seconds; 0 while it is silent. */
const heard = ({ page }: Player) =>
  page.evaluate(() => {
    const { __streamingAudioPlayer: player } = globalThis as { __streamingAudioPlayer?: { _audio?: HTMLAudioElement } }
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
