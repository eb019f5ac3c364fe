import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

const picture = (colour: string) => ({
  name: 'oven.svg',
  mimeType: 'image/svg+xml',
  buffer: Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="1400" height="700"><rect width="100%" height="100%" fill="${colour}"/></svg>`,
  ),
})

test('a photo, a signature and an address that was looked up are sent with a form', async () => {
  const tab_blob = {
    1: { type: 'image', name: 'photo', title: 'Photo' },
    2: { type: 'signature', name: 'signature', title: 'Signature' },
    3: { type: 'address', name: 'home', title: 'Home' },
    4: { type: 'submitButton', name: 'send', title: 'Send' },
  }
  const player = await stage.player({ tabs: [{ tab_id: '5', name: 'form', label: 'Report', tab_blob }] })
  const { page } = player
  await player.open('Report')

  const choose = async (colour: string) => {
    const [chooser] = await Promise.all([
      page.waitForEvent('filechooser'),
      page.getByRole('button', { name: 'Photo' }).tap(),
    ])
    await chooser.setFiles(picture(colour))
    await page.locator('#image_photo.image_selected').waitFor()
  }
  await choose('red')
  await page.getByRole('button', { name: 'Clear Image' }).tap()
  await page.getByText('Tap to add image...').waitFor()
  await choose('red')

  await page.getByRole('button', { name: 'Signature' }).tap()
  const pad = page.getByRole('img', { name: 'Signature' })
  // The dot of an "i".
  await pad.tap()
  const hasInk = (element: SVGElement | HTMLElement) => {
    const canvas = element as HTMLCanvasElement
    const { data } = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height) ?? {}
    return data?.some(Boolean)
  }
  expect(await pad.evaluate(hasInk)).toBe(true)
  await player.swipe(pad, 'right')
  // Right after a swipe the browser takes a tap for its end.
  await page.waitForTimeout(500)
  await page.getByRole('button', { name: 'Done' }).tap()
  await pad.waitFor({ state: 'hidden' })

  const address = page.getByLabel('Address', { exact: true })
  await player.offline()
  await page.getByPlaceholder('Search by address...').fill('Towpath Row')
  await address.tap()
  await page.getByText('Address search request could not be completed.').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await player.online()
  // The same text is searched again.
  await page.getByPlaceholder('Search by address...').tap()
  await address.tap()
  await expect.poll(() => address.inputValue()).toMatch(/Towpath Row/)
  await address.fill('')
  await page.getByRole('button', { name: 'Tap to use current location...' }).tap()
  await expect.poll(() => address.inputValue()).toMatch(/^2 Towpath Row.*Harrowby/)

  // A postcode leads to the street only.
  await address.fill('Flat 3, 2 Towpath Row')
  await page.getByLabel('Postcode').fill('HY4 2WS')
  await Promise.all([page.waitForResponse(/geocodeApi/), address.tap()])

  await page.getByRole('button', { name: 'Send' }).tap()
  await page.getByRole('button', { name: 'OK' }).waitFor()
  const [sent] = await stage.services.requests('sendForm.php')
  const form = sent?.form as Record<string, string>
  expect(form).toMatchObject({ home: 'Flat 3, 2 Towpath Row', 'home-postcode': 'HY4 2WS' })
  expect(form.signature).toMatch(/^iVBOR/)
  const sizeOf = async (data = '') => {
    const image = new Image()
    image.src = `data:image/jpeg;base64,${data}`
    await image.decode()
    return [image.width, image.height]
  }
  expect(await page.evaluate(sizeOf, form.photo)).toEqual([700, 350])
})

test('a record keeps a picture that was still being read at the tap on the back button', async () => {
  const tab_blob = { 1: { type: 'image', name: 'photo', title: 'Photo' } }
  const tabs = [{ tab_id: '5', name: 'viewdata', label: 'Ovens', as: 'true', template: 'Oven', tab_blob }]
  const player = await stage.player({ tabs })
  const { page } = player
  await player.open('Ovens')
  await page.getByRole('button', { name: 'Add' }).tap()
  await page.locator('.webapp_imagePicker_fileInput').waitFor({ state: 'attached' })
  await page.evaluate((svg) => {
    const chosen = new DataTransfer()
    chosen.items.add(new File([svg], 'oven.svg', { type: 'image/svg+xml' }))
    const input = document.querySelector<HTMLInputElement>('.webapp_imagePicker_fileInput')
    if (input) input.files = chosen.files
    input?.dispatchEvent(new Event('change'))
    const backs = document.querySelectorAll<HTMLElement>('.back-button-arrow')
    backs[backs.length - 1]?.click()
  }, picture('red').buffer.toString())
  await page.locator('#image_photo.image_selected').waitFor()
  await player.back()
  await page.getByText('Oven', { exact: true }).tap()
  await page.locator('#image_photo.image_selected').waitFor()
})

test('a record keeps the picture that the phone has taken, also after a new start', async () => {
  const tabs = [
    {
      tab_id: '5',
      name: 'viewdata',
      label: 'Ovens',
      as: 'true',
      template: '{item.photo}',
      tab_blob: { 1: { type: 'image', name: 'photo', title: 'Photo' } },
    },
  ]
  const player = await stage.player({ tabs, phone: 'Android', before: addCamera })
  const { page } = player
  await player.open('Ovens')
  await page.getByRole('button', { name: 'Add' }).tap()
  const photo = page.getByRole('button', { name: /^Photo/ })
  await photo.tap()
  await player.phoneBack()
  await page.getByRole('button', { name: 'Take Photo' }).waitFor({ state: 'hidden' })
  await photo.tap()
  await page.getByRole('button', { name: 'Take Photo' }).tap()
  await page.locator('#image_photo.image_selected').waitFor()
  await player.phoneBack()

  await page.reload()
  await player.ready()
  await player.open('Ovens')
  await page.getByText('VL#IMAGE#ID#1').tap()
  await page.locator('#image_photo.image_selected').waitFor()
  await photo.tap()
  await page.getByRole('button', { name: 'Clear Photo' }).tap()
  await page.getByText('Tap to add image...').waitFor()
  await expect.poll(() => page.evaluate(() => localStorage.getItem('file AF_photo1.txt'))).toBeNull()
})

/** Runs in the page: a phone whose files live as long as its browser. */
function addCamera(): void {
  type Done = (text?: string) => void
  const keyOf = (name: string) => `file ${name}`
  globalThis.fakePhone?.add({
    camera: { getPicture: (done: Done) => setTimeout(() => done('QmFzZTY0')) },
    files: {
      getFile: (name: string, { create }: { create: boolean }, found: (file: object) => void, lost: Done) => {
        const text = localStorage.getItem(keyOf(name))
        if (text === null && !create) return lost('no such file')
        found({
          readText: (done: Done) => done(text ?? ''),
          writeText(written: string, done: Done) {
            localStorage.setItem(keyOf(name), written)
            done()
          },
          remove(done: Done) {
            localStorage.removeItem(keyOf(name))
            done()
          },
        })
      },
    },
  })
}

test('a number whose keyboard composes what it types has each digit once', async () => {
  const tab_blob = { 1: { type: 'number', name: 'price', title: 'Price' } }
  const player = await stage.player({
    tabs: [{ tab_id: '5', name: 'form', label: 'Sale', tab_blob }],
    about: { currency: [{ decimal_separator: ',' }] },
  })
  await player.open('Sale')
  const price = player.page.getByLabel('Price')
  await price.tap()
  const keyboard = await player.context.newCDPSession(player.page)
  for (const text of ['2', '2,', '2,5']) {
    await keyboard.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    })
  }
  await keyboard.send('Input.insertText', { text: '2,5' })
  expect((await price.inputValue()).replace(/\D/, '')).toBe('25')
})
