import { expect, test } from 'vitest'
import { agents, setStage } from './harness.ts'

const stage = setStage()

/** Title bars take no taps right after a page has closed. */
const titleBarGuard = 500

test('a room is picked, changed, dropped and sent with the form', async () => {
  const player = await stage.player('wrenfold-forms', { userAgent: agents.Android })
  const { page } = player
  await player.open('Book a Table')
  await page.getByLabel('Name*').fill('Ann')
  await page.getByLabel('E-mail*').fill('ann@wrenfold.example')
  const choose = page.getByRole('button', { name: 'Rooms for the night' })
  await player.offline()
  await choose.tap()
  await page.getByText('[152]').waitFor()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  await player.online()

  // Names come from the service.
  const rooms = [
    { name: '<img src=x onerror="hacked=1">Attic', about: '', basis: 'night', price: 40, free: 3 },
  ]
  await stage.services.answer({ path: 'rooms.php', body: { rooms }, times: 1 })
  await choose.tap()
  await page.getByText('Attic').tap()
  await page.getByRole('heading', { name: 'Attic' }).waitFor()
  expect(await page.locator('[onerror]').count()).toBe(0)
  await player.phoneBack()
  await player.phoneBack()

  await choose.tap()
  await page.getByText('Miller’s Room').tap()
  await page.getByLabel('Nights').selectOption('2')
  await page.getByText('Total cost: £120').waitFor()
  await page.getByRole('button', { name: 'Book', exact: true }).last().tap()
  await page.getByText('Nights: 2').waitFor()
  await page.getByText('Loft').tap()
  await page.getByRole('button', { name: 'Book', exact: true }).last().tap()
  await page.getByText('People: 1').waitFor()
  await page.waitForTimeout(titleBarGuard)
  await page.getByRole('button', { name: 'Done' }).tap()

  const picked = page.locator('.selectItemListPanel_item')
  await picked.filter({ hasText: 'Nights: 2' }).tap()
  expect(await page.getByLabel('Nights').inputValue()).toBe('2')
  await page.getByLabel('Quantity').selectOption('2')
  await page.getByRole('button', { name: 'Save' }).tap()
  await picked.filter({ hasText: 'Quantity: 2' }).waitFor()
  await picked.filter({ hasText: 'Loft' }).tap()
  await page.getByRole('button', { name: 'Remove' }).tap()
  await picked.nth(1).waitFor({ state: 'detached' })

  await page.getByRole('button', { name: 'Ask for a table' }).tap()
  await page.getByText('Thank you').waitFor()
  const [sent] = await stage.services.requests('sendForm.php')
  expect(sent?.form.rooms).toMatchObject({
    0: { price: '60', selectedValues: { Quantity: '2', Nights: '2' } },
  })
})

test('a table is reserved once, and a form e-mailed after a lost connection', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  await player.open('Book a Table')
  const ok = page.getByRole('button', { name: 'OK', exact: true })
  const reserve = page.getByRole('button', { name: 'Reserve at once' })
  await reserve.tap()
  await page.getByText('"Name*" must be completed').waitFor()
  await ok.tap()
  // The first field that lacks something has the focus.
  await page.keyboard.type('Ann')
  await page.getByLabel('E-mail*').fill('ann@wrenfold.example')
  await stage.services.answer({ path: 'bookTable.php', delay: 300 })
  await reserve.dblclick()
  await page.getByText('Your table is number 4.').waitFor()
  await ok.tap()
  await expect.poll(() => stage.services.requests('sendForm.php')).toHaveLength(1)
  expect(await stage.services.requests('bookTable.php')).toHaveLength(1)

  await page.getByRole('button', { name: 'E-mail it' }).tap()
  const to = page.getByRole('textbox', { name: 'To' })
  await to.fill('bill@wrenfold.example')
  await player.offline()
  const send = page.getByRole('button', { name: 'Send', exact: true })
  await send.tap()
  await page.getByText('[240]').waitFor()
  await ok.tap()
  await player.online()
  expect(await to.inputValue()).toBe('bill@wrenfold.example')
  await send.tap()
  await page.getByRole('button', { name: 'Yes', exact: true }).tap()
  await page.getByText('Sent to bill@wrenfold.example').waitFor()
  const [, email] = await stage.services.requests('sendEmail.php')
  expect(email?.form).toMatchObject({
    content: { name: 'Ann', form_tab_title: 'Book a Table' },
    type: 'form_pdf',
  })
})
