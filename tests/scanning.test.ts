import { join } from 'node:path'
import { expect, test } from 'vitest'
import { agents, setStage, type Player } from './harness.ts'

const stage = setStage()
/** A card with the code "staff-7731", lying on a table. */
const photo = join(import.meta.dirname, 'pictures/code.jpg')

async function choosePhoto(
  { page }: Player,
  files: string | { name: string; mimeType: string; buffer: Buffer },
) {
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Scan QR' }).filter({ visible: true }).tap()
  await (await chooser).setFiles(files)
}

async function scannedCodes(): Promise<unknown[]> {
  const visits = await stage.services.requests('loyaltyData.php')
  return visits.flatMap(({ query }) => query.qrdata ?? [])
}

test('a browser reads the code in a photo taken at an angle, and says when there is none', async () => {
  const player = await stage.player('wrenfold-loyalty', { userAgent: agents.Android })
  const { page } = player
  await player.open('Rewards')
  await choosePhoto(player, { name: 'notes.txt', mimeType: 'text/plain', buffer: Buffer.from('staff-7731') })
  await page.getByText('Not a valid image!').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()

  const blank = await page.screenshot()
  await choosePhoto(player, { name: 'blank.png', mimeType: 'image/png', buffer: blank })
  await page.getByText('Scan failed, please try again').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  expect(await scannedCodes()).toEqual([])

  await page.waitForTimeout(1000)
  await choosePhoto(player, photo)
  await expect.poll(scannedCodes, { timeout: 10_000 }).toEqual(['staff-7731'])
})
