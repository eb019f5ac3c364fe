import { join } from 'node:path'
import { expect, test } from 'vitest'
import { agents, setStage, type Player } from './harness.ts'

type Picker = new (options: { format: 'img_src'; success_callback(picture: string): void }) => {
  readFile(file: File): void
}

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
  await expect.poll(scannedCodes).toEqual(['staff-7731'])
})

test('a chosen picture comes upright, on white paper and no larger than asked for', async () => {
  const { page } = await stage.player({ tabs: [{ tab_id: '2', name: 'form', label: 'Photos' }] })
  const sizes = await page.evaluate(async () => {
    /** Says that the camera was turned by 90 degrees, as phones do in a picture's first bytes. */
    const turned = [0xff, 0xe1, 0, 34, 69, 120, 105, 102, 0, 0, 77, 77, 0, 42, 0, 0, 0, 8]
    turned.push(0, 1, 1, 18, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0)

    async function photo(width: number, height: number, type: string, isTurned = false): Promise<File> {
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      canvas.getContext('2d')
      const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, type))
      const bytes = new Uint8Array(await picture!.arrayBuffer())
      const parts = isTurned ? [bytes.slice(0, 2), new Uint8Array(turned), bytes.slice(2)] : [bytes]
      return new File(parts, 'photo', { type })
    }

    const { ImagePicker } = (globalThis as unknown as { vl: { webapp: { ImagePicker: Picker } } }).vl.webapp
    const result = async (file: File): Promise<unknown[]> => {
      const address = await new Promise<string>((success_callback) =>
        new ImagePicker({ format: 'img_src', success_callback }).readFile(file),
      )
      const image = new Image()
      image.src = address
      await image.decode()
      const canvas = document.createElement('canvas').getContext('2d')!
      canvas.drawImage(image, 0, 0)
      return [image.width, image.height, canvas.getImageData(0, 0, 1, 1).data[0]]
    }
    return [
      await result(await photo(4000, 3000, 'image/jpeg')),
      await result(await photo(4000, 3000, 'image/jpeg', true)),
      await result(await photo(600, 400, 'image/png')),
    ]
  })
  expect(sizes).toEqual([
    [700, 525, 0],
    [525, 700, 0],
    [600, 400, 255],
  ])
})
