import { expect, test } from 'vitest'
import { agents, setStage } from './harness.ts'

const stage = setStage()

test('a form shows what its answers ask for, survives another tab and is sent once', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  await player.open('Book a Table')
  await page.getByLabel('Name*').fill('Ann')
  await page.getByLabel('E-mail*').fill('ann@wrenfold.example')
  const candles = page.getByLabel('Candles')
  expect(await candles.isVisible()).toBe(false)
  await page.getByLabel('With a cake').tap()
  await candles.fill('7')
  await player.open('Home')
  await player.open('Book a Table')

  await stage.services.answer({ path: 'sendForm.php', delay: 300 })
  const send = page.getByRole('button', { name: 'Ask for a table' })
  await send.dblclick()
  await page.getByText('Thank you').waitFor()
  const sent = await stage.services.requests('sendForm.php')
  expect(sent).toHaveLength(1)
  expect(sent[0]?.form).toMatchObject({
    name: 'Ann',
    occasion: 'none',
    cake: 'cake',
    candles: '7',
    tab_id: '2101',
  })

  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  expect(await page.getByLabel('Name*').inputValue()).toBe('')
  expect(await candles.isVisible()).toBe(false)
})

test('a number that the browser can’t read is neither sent nor saved as none', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  const mistake = page.getByText('Please enter a number.').filter({ visible: true })
  const send = page.getByRole('button', { name: 'Ask for a table' })
  await player.open('Book a Table')
  await page.getByLabel('Name*').fill('Ann')
  await page.getByLabel('E-mail*').fill('ann@wrenfold.example')
  await page.getByLabel('With a cake').tap()
  const candles = page.getByLabel('Candles')
  await candles.pressSequentially('10-12')
  await send.tap()
  await mistake.waitFor()
  await candles.fill('12')
  await mistake.waitFor({ state: 'detached' })

  await page.getByRole('button', { name: 'Order dishes ahead' }).tap()
  await page.getByRole('button', { name: 'Add', exact: true }).tap()
  const price = page.getByLabel('Price', { exact: true })
  // The pad that iPhones show for "decimal" has no minus.
  expect(await price.getAttribute('inputmode')).toBeNull()
  await price.pressSequentially('2-3')
  await player.back()
  await mistake.waitFor()
  await price.fill('-2')
  await player.back()

  // Another tab closes the dish as it is: its price stays the one before.
  await page.locator('.view_listitem').tap()
  await price.pressSequentially('-3')
  await player.open('Home')
  await player.open('Book a Table')
  await send.tap()
  await page.getByText('Thank you').waitFor()
  const sent = await stage.services.requests('sendForm.php')
  expect(sent.map(({ form }) => form)).toMatchObject([
    { candles: '12', Dishes: { 0: { item: { price: '-2' } } } },
  ])
})

test('records are added, changed and kept', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  await player.open('Bakes')
  await page.getByRole('button', { name: 'Add' }).tap()
  await page.getByLabel('What').fill('<i>Rye</i>')
  await player.back()
  const row = page.locator('.x-list-row').filter({ hasText: '<i>Rye</i>' })
  await row.tap()
  await page.getByLabel('Notes').fill(`<u>Longer</u><img src=x onerror="hacked=1">' onclick='hacked=1`)
  // Another way out than the form's own.
  await player.open('Home')
  await page.reload()
  await player.ready()
  await player.open('Bakes')
  // The owner's template shows the notes as they are: formatted, but unable to act.
  await expect.poll(() => row.locator('u').innerText()).toBe('Longer')
  expect(await row.locator('[onerror], [onclick]').count()).toBe(0)
  expect(await page.locator('.x-list-row:visible').count()).toBe(1)
})

test('a form tab that came without its fields gets them when somebody looks at it', async () => {
  const player = await stage.player({ tabs: [{ tab_id: '5', name: 'form', label: 'Late' }] })
  expect(await stage.services.requests('getTabForm.php')).toHaveLength(0)
  const tab_blob = { 1: { type: 'email', name: 'email', title: 'E-mail' } }
  await stage.services.answer({ path: 'getTabForm.php', body: { tab: { tab_blob } } })
  await player.offline()
  await player.open('Late')
  await player.page.getByRole('button', { name: 'OK', exact: true }).tap()
  await player.online()
  await player.open('Home')
  await player.open('Late')
  await player.page.getByLabel('E-mail').fill('ann@wrenfold.example')
})

test('a bake keeps its steps, its path leads back, and it can be deleted', async () => {
  const player = await stage.player('wrenfold-forms', { userAgent: agents.Android })
  const { page } = player
  const field = (name: string) => page.getByLabel(name, { exact: true }).last()
  const add = () => page.getByRole('button', { name: 'Add' }).last().tap()
  await player.open('Bakes')
  await add()
  await field('What').fill('Rye')
  await expect.poll(() => player.title()).toBe('Rye')
  for (const step of ['Knead', 'Bake']) {
    if (step === 'Knead') await page.getByRole('button', { name: 'Steps' }).tap()
    await add()
    await field('What to do').fill(step)
    await player.phoneBack()
    await page.locator('.x-list-row:visible', { hasText: step }).waitFor()
  }
  const path = page.getByRole('navigation', { name: 'Path' }).last()
  await path.getByRole('button', { name: 'Rye' }).tap()
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('#count')?.value === '2')
  await path.getByRole('button', { name: 'Bakes' }).tap()

  const row = page.locator('.x-list-row:visible', { hasText: 'Rye' })
  await page.waitForTimeout(1000)
  await row.tap()
  expect(await field('How many').inputValue()).toBe('2')
  await page.getByRole('button', { name: 'Delete this bake' }).tap()
  await page.getByRole('button', { name: 'Yes' }).tap()
  await expect.poll(() => player.title()).toBe('Wrenfold Café')
  await row.waitFor({ state: 'detached' })
})

test('a list inside a record leaves the tab of its name alone, and the record keeps its photo', async () => {
  const list = (tab_id: string, label: string, tab_blob: object) => ({
    tab_id,
    label,
    name: 'viewdata',
    as: 'true',
    template: '{item.what}',
    tab_blob,
  })
  const what = { type: 'input', name: 'what', title: 'What' }
  const photo = { type: 'image', name: 'photo', title: 'Photo' }
  const steps = { type: 'subform', name: 'Steps', title: 'Its steps', option: { tab_id: '6' } }
  const tabs = [list('5', 'Jobs', { 1: what, 2: photo, 3: steps }), list('6', 'Steps', { 1: what })]
  const player = await stage.player({ tabs })
  const { page } = player
  const add = page.getByRole('button', { name: 'Add' }).filter({ visible: true })
  await player.open('Jobs')
  await player.tapTwice(add, 100)
  await page.getByLabel('What').fill('Sweep')
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: /^Photo/ }).tap(),
  ])
  await chooser.setFiles('public/images/aboutsharer.png')
  await page.locator('#image_photo.image_selected').waitFor()
  await page.getByRole('button', { name: 'Its steps' }).tap()
  await add.last().tap()
  await page.getByLabel('What').last().fill('Find the broom')
  for (let pages = 0; pages < 3; pages++) await player.back()

  // Phones do so while the camera is open.
  await page.reload()
  await player.ready()
  await player.open('Jobs')
  await page.locator('.x-list-row:visible', { hasText: 'Sweep' }).tap()
  await page.locator('#image_photo.image_selected').waitFor()
  await player.back()
  await player.open('Steps')
  await add.tap()
  await page.getByLabel('What').fill('Mop')
  await player.back()
  await page.locator('.x-list-row:visible', { hasText: 'Mop' }).waitFor()
})

test('while somebody types, the field keeps in sight and the tab bar makes room', async () => {
  const player = await stage.player('wrenfold-forms', { userAgent: agents.iOS })
  const { page } = player
  await player.open('Book a Table')
  const note = page.getByLabel('Anything else?')
  const bar = page.getByRole('tablist')
  await note.tap()
  expect(await bar.isVisible()).toBe(false)
  // The keyboard comes.
  await page.setViewportSize({ width: 375, height: 390 })
  await page.waitForTimeout(300)
  const isInSight = () =>
    note.evaluate((area) => {
      const { top, left, height } = area.getBoundingClientRect()
      return document.elementFromPoint(left + 5, top + height / 2) === area
    })
  expect(await isInSight()).toBe(true)
  const height = async () => (await note.boundingBox())?.height ?? 0
  const before = await height()
  await note.fill('One\nTwo\nThree\nFour\nFive\nSix\nSeven')
  expect(await height()).toBeGreaterThan(before + 40)
  await note.blur()
  expect(await bar.isVisible()).toBe(true)
})
