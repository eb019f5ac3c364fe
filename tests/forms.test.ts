import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

test('a form shows what its answers ask for, survives another tab and is sent once', async () => {
  const player = await stage.player('wrenfold-forms')
  const { page } = player
  await player.open('Book a Table')
  await page.getByLabel('Name*').fill('Ann')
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
  expect(await row.locator('u').innerText()).toBe('Longer')
  expect(await row.locator('[onerror], [onclick]').count()).toBe(0)
  expect(await page.locator('.x-list-row:visible').count()).toBe(1)
})

test('a form tab that came without its fields gets them when somebody looks at it', async () => {
  const player = await stage.player({ tabs: [{ tab_id: '5', name: 'form', label: 'Late' }] })
  expect(await stage.services.requests('getTabForm.php')).toHaveLength(0)
  const tab_blob = { 1: { type: 'email', name: 'email', title: 'E-mail' } }
  await stage.services.answer({ path: 'getTabForm.php', body: { tab: { tab_blob } } })
  await player.open('Late')
  await player.page.getByLabel('E-mail').fill('ann@wrenfold.example')
})
