import { join } from 'node:path'
import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()
const photo = join(import.meta.dirname, 'pictures/code.jpg')

const tap = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().tap()

async function showCountries(player: Player): Promise<void> {
  await player.open('Ask')
  await player.page.getByPlaceholder('Type your questions here').fill('Visits by country')
  await tap(player, 'Send')
  await tap(player, 'Show the chart')
  await tap(player, 'Try Again')
}

async function scan(player: Player): Promise<void> {
  await player.open('Rewards')
  const chooser = player.page.waitForEvent('filechooser')
  await tap(player, 'Scan QR')
  await (await chooser).setFiles(photo)
}

async function showPlace(player: Player): Promise<void> {
  await player.page.evaluate("vl.navigate.changeToTabType('direction')")
  await tap(player, 'Try Again')
}

/** Parts with files of their own, and how people come to ask for them. */
const parts: [file: string, app: string, ask: (player: Player) => Promise<void>][] = [
  ['placeMap', 'wrenfold-directory', showPlace],
  ['_virtual_country-outlines', 'wrenfold-charts', showCountries],
  ['codeReader', 'wrenfold-loyalty', scan],
  ['zxing_reader', 'wrenfold-loyalty', scan],
]

test.each(parts)('an open page whose "%s" a new release has removed offers to load anew', async (...part) => {
  const [file, app, ask] = part
  const player = await stage.player(app)
  const { page } = player
  await page.route(`**/assets/${file}-*`, (route) => route.fulfill({ status: 404 }))
  await ask(player)
  await page.getByText('Refresh Required').waitFor()
  expect(await page.getByText('Scan failed').count()).toBe(0)
  const reload = page.waitForEvent('framenavigated')
  await tap(player, 'Yes')
  await reload
  await player.ready()
})
