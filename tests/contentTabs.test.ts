import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

test('news are read without a connection, and nothing in them can act', async () => {
  const player = await stage.player('wrenfold-content')
  const { page } = player
  await player.offline()
  await page.reload()
  await player.ready()
  await page.getByRole('button', { name: 'OK' }).tap()

  await player.open('Village news')
  await page.getByText('Spring market').tap()
  const article = page.getByRole('article')
  await article.getByText('a knife grinder').waitFor()
  expect(await article.locator('[onclick]').count()).toBe(0)
  await article.getByRole('link', { name: 'Book one' }).tap()
  await page.getByText('Open In Browser').waitFor()
  await page.getByRole('button', { name: 'Cancel' }).tap()
  await player.back()
  await page.getByText('Choir looks for basses').waitFor()
})
