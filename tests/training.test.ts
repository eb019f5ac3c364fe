import { expect, test } from 'vitest'
import { agents, setStage, type Player } from './harness.ts'

const stage = setStage()

/** What the fitness service has of a user. */
async function known(endpoint: string, u = 'ann@wrenfold.example', p = 'teacake') {
  const reply = await fetch(`${stage.services.address}/fitness/api/${endpoint}`, {
    method: 'POST',
    body: new URLSearchParams({ u, p, a: 'gd' }),
  })
  return (await reply.json()) as {
    sessions: { exercises: { title: string; complete: number; sets: { reps: string; weight: string }[] }[] }[]
    entries: { name: string; cal: string }[]
  }
}

const exercises = async (...login: string[]) =>
  (await known('fitnessTraining', ...login)).sessions.flatMap((session) => session.exercises)
const foods = async (...login: string[]) =>
  (await known('fitnessDiet', ...login)).entries.map(({ name }) => name)

const tap = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().tap()
const see = (player: Player, title: string) => expect.poll(() => player.title()).toBe(title)

async function fillSets({ page }: Player, values: string[]): Promise<void> {
  const fields = page.locator('.exercise_sets input:visible')
  for (const [position, value] of values.entries()) await fields.nth(position).fill(value)
}

async function addFood(player: Player, name: string): Promise<void> {
  await tap(player, 'Add Food')
  await player.page.getByLabel('Food Name').fill(name)
  await player.page.getByLabel('Calories(kCal)').fill('100')
  await tap(player, 'Add to Diary')
  await player.page.getByText(name, { exact: true }).waitFor()
  // Title bars take no tap for a moment after a page has closed.
  await player.page.waitForTimeout(400)
}

test('a session that was partly done offline arrives whole, also after a restart', async () => {
  const player = await stage.player('wrenfold-training', { userAgent: agents.Android })
  const { page } = player
  await player.open('Training')
  await player.logIn()
  await tap(player, 'Start')
  await see(player, 'Squat')
  await tap(player, 'Change')
  await tap(player, 'Step-up')
  await see(player, 'Step-up')
  await fillSets(player, ['10', '40', '8', '45', '6', '50'])
  await tap(player, 'Next')

  await player.offline()
  await see(player, 'Lunge')
  await fillSets(player, ['12', '10', '11'])
  await tap(player, 'Next')
  await tap(player, 'No')
  await fillSets(player, ['12', '10', '11', '10'])
  await tap(player, 'Next')
  await see(player, 'Rowing machine')
  await player.phoneBack()
  await expect.poll(() => page.getByRole('img', { name: 'Done' }).count()).toBe(2)

  await player.online()
  await page.reload()
  await player.ready()
  await player.open('Training')
  await expect.poll(() => page.getByRole('img', { name: 'Done' }).count()).toBe(2)
  const done = (await exercises()).filter(({ complete }) => complete)
  expect(done.map(({ title, sets }) => [title, sets.at(-1)?.reps])).toEqual([
    ['Step-up', '6'],
    ['Lunge', '11'],
  ])

  await tap(player, 'Start')
  await tap(player, 'Next')
  await see(player, 'Congratulations!')
  await tap(player, 'Finish')
  await page.getByText('Please select how easy or hard').waitFor()
  await tap(player, 'OK')
  await page.getByText('Hard', { exact: true }).tap()
  await tap(player, 'Finish')
  await see(player, 'Wrenfold Café')
  const sent = async () => (await stage.services.requests('fitnessTraining')).at(-1)?.form.complete
  await expect.poll(sent).toEqual({ 0: { cycleNo: '3', sessionNo: '1', difficulty: '2' } })
})

test('a weight is typed as the business writes numbers, and stays while another tab is on show', async () => {
  const player = await stage.player('wrenfold-training', {
    about: { currency: [{ decimal_separator: ',' }] },
  })
  await player.open('Training')
  await player.logIn()
  await tap(player, 'Start')
  const weight = player.page.getByLabel('Set 1, weight')
  await weight.pressSequentially('62,5')
  await player.open('Food Diary')
  await player.open('Training')
  await tap(player, 'Start')
  expect(await weight.inputValue()).toBe('62.5')
  await tap(player, 'Change')
  await tap(player, 'Step-up')
  await see(player, 'Step-up')
  expect(await weight.last().inputValue()).toBe('')
})

test('meals that were written offline reach the diary of their user, once', async () => {
  const player = await stage.player('wrenfold-training')
  const { page } = player
  await player.open('Food Diary')
  await player.logIn()
  await addFood(player, 'Flapjack')
  await player.offline()
  await addFood(player, 'Apple')
  await tap(player, 'Flapjack +100 kCal')
  await tap(player, 'Delete Food')
  await page.getByText('Flapjack', { exact: true }).waitFor({ state: 'detached' })

  await page.evaluate("logout_clear_list('yes')")
  await player.online()
  await player.open('Food Diary')
  await player.logIn('crumpet', 'bill@wrenfold.example')
  await page.getByText('790/2000 kCal').waitFor()
  await addFood(player, 'Scone')
  expect(await foods()).toContain('Flapjack')

  await page.evaluate("logout_clear_list('yes')")
  await player.open('Food Diary')
  await player.logIn()
  const usual = ['Porridge with apple', 'Lentil soup and bread']
  await expect.poll(() => foods()).toEqual([...usual, 'Apple'])
  expect(await foods('bill@wrenfold.example', 'crumpet')).toEqual([...usual, 'Scone'])
})

test('a copy that the service refuses is not shown as done', async () => {
  const player = await stage.player('wrenfold-training')
  await player.open('Food Diary')
  await player.logIn()
  await tap(player, 'Porridge with apple +310 kCal')
  await stage.services.answer({ path: 'fitnessDiet', body: { error: 'busy' }, times: 1 })
  await tap(player, 'Copy Food to Today')
  await tap(player, 'OK')
  await tap(player, 'Copy Food to Today')
  await player.page.getByText('Copied').waitFor()
  await player.back()
  await player.page.getByText('1100/2000 kCal').waitFor()
})

test('a copy from another day whose answer is lost reaches the diary once', async () => {
  const player = await stage.player('wrenfold-training')
  const { page } = player
  await player.open('Food Diary')
  await player.logIn()
  await tap(player, 'Previous')
  await tap(player, 'Porridge with apple +310 kCal')
  let isLost = false
  await page.route('**/fitnessDiet', async (route) => {
    if (isLost || !route.request().postData()?.includes('add')) return route.continue()
    isLost = true
    await route.fetch()
    return route.abort()
  })
  await tap(player, 'Copy Food to Today')
  await page.getByText('when you are online again').waitFor()
  const queue = () => page.evaluate("vl.storage.local.getItem('MRWFoodDiaryItemsAdded')")
  await expect.poll(queue).toContain('Porridge')
  await expect.poll(queue, { timeout: 15_000 }).toBe('[]')
  const copies = (await foods()).filter((name) => name === 'Porridge with apple')
  expect(copies).toHaveLength(2)
})

test('a password that was changed on another phone is asked for again', async () => {
  const player = await stage.player('wrenfold-training')
  const { page, services } = player
  await player.open('Training')
  await player.logIn()
  await page.getByText('Squat').waitFor()
  const endpoints = ['fitnessTraining', 'fitnessDiet']
  for (const path of endpoints) await services.answer({ path, body: { error: 'login' } })
  // The password is being encrypted.
  await page.waitForFunction("Object.keys(localStorage).some((key) => key.endsWith('login_password'))")
  await page.reload()
  await player.ready()
  await player.open('Food Diary')
  await tap(player, 'Try Again')
  await page.getByLabel('Username').waitFor()
  for (const path of endpoints) await services.restore(path)
  await player.logIn()
  await page.getByText('Porridge with apple').waitFor()
  await player.open('Training')
  await page.getByText('Squat').waitFor()
})
