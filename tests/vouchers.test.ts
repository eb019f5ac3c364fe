import { expect, test } from 'vitest'
import { agents, setStage, type Player } from './harness.ts'

const stage = setStage()

/** Fills in the form that staff have opened, and closes the message that follows. */
async function confirm({ page }: Player, action: string, passcode: string, answer: string): Promise<void> {
  await page.getByLabel('Passcode').fill(passcode)
  await page.getByRole('dialog').getByRole('button', { name: action, exact: true }).tap()
  await page.getByText(answer).waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await page.getByText(answer).waitFor({ state: 'hidden' })
}

const row = ({ page }: Player, name: string) => page.locator('.x-list-row:visible').filter({ hasText: name })

test('a coupon is redeemed by the staff’s passcode, once, and not without a connection', async () => {
  const player = await stage.player('wrenfold-vouchers', { userAgent: agents.Android })
  const { page } = player
  await player.open('Offers')
  await row(player, 'Cake').tap()
  const redeem = page.getByRole('button', { name: 'Redeem', exact: true })
  await redeem.tap()
  await confirm(player, 'Redeem', '1111', 'Invalid passcode.')
  await player.offline()
  await redeem.tap()
  await confirm(player, 'Redeem', '2580', 'An error occured while redeeming the coupon.')
  await player.online()

  // The back key closes the form first, then the coupon.
  await redeem.tap()
  await player.phoneBack()
  await page.getByLabel('Passcode').waitFor({ state: 'hidden' })
  await redeem.tap()
  await confirm(player, 'Redeem', '2580', 'The coupon has been redeemed!')
  await page.getByText('Redeemed', { exact: true }).waitFor()
  expect(await redeem.count()).toBe(0)
  await player.phoneBack()
  await row(player, 'Cake').getByText('Redeemed!').waitFor()
})

test('a card is stamped until it is full, and starts anew once it is redeemed', async () => {
  const player = await stage.player('wrenfold-vouchers-side')
  const { page } = player
  await player.open('Stamp Cards')
  await row(player, 'Coffee card').tap()
  await page.getByRole('button', { name: '3 of 5 stamps' }).tap()
  await page.getByText('A free oat biscuit').waitFor()
  await confirm(player, 'Redeem', '2580', 'The loyalty card has been stamped!')
  await page.getByRole('button', { name: '4 of 5 stamps' }).tap()
  await confirm(player, 'Stamp', '2580', 'The loyalty card has been stamped!')
  await page.getByRole('button', { name: '5 of 5 stamps' }).tap()
  await confirm(player, 'Redeem', '2580', 'The loyalty card has been redeemed!')
  await row(player, 'Coffee card').getByText('0 / 5').waitFor()

  await row(player, 'Soup card').tap()
  await page.getByRole('button', { name: '0 of 10 stamps' }).tap()
  await confirm(player, 'Stamp', '2580', 'has been stamped!')
  await page.getByRole('button', { name: '1 of 10 stamps' }).tap()
  await confirm(player, 'Stamp', '2580', 'Maximum number of stamps have been earned today.')
})

test('a list that could not be loaded can be asked for again; its only card needs no list', async () => {
  const player = await stage.player('wrenfold-vouchers')
  const { page } = player
  await player.offline()
  await player.open('Loaf Card')
  await page.getByText('An error occured when loading the loyalty cards.').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await player.online()
  await page.getByRole('button', { name: 'Try Again' }).tap()
  await page.getByRole('button', { name: '3 of 3 stamps' }).tap()
  await confirm(player, 'Redeem', '2580', 'The loyalty card has been redeemed!')
  await page.getByRole('button', { name: '0 of 3 stamps' }).waitFor()
})

test('what another window has redeemed is shown as redeemed once the server refuses it', async () => {
  const player = await stage.player('wrenfold-vouchers', { userAgent: agents.Android })
  const other = await stage.player('wrenfold-vouchers', { context: player.context })
  const redeem = ({ page }: Player) => page.getByRole('button', { name: 'Redeem', exact: true }).tap()
  const fullCard = ({ page }: Player) => page.getByRole('button', { name: '3 of 3 stamps' })
  for (const one of [player, other]) {
    await one.open('Loaf Card')
    await fullCard(one).waitFor()
    await one.open('Offers')
    await row(one, 'Cake').tap()
  }
  await redeem(other)
  await confirm(other, 'Redeem', '2580', 'The coupon has been redeemed!')
  await redeem(player)
  await confirm(player, 'Redeem', '2580', 'Could not complete your request.')
  await player.phoneBack()
  await row(player, 'Cake').getByText('Redeemed!').waitFor()

  for (const one of [other, player]) {
    await one.open('Loaf Card')
    await fullCard(one).tap()
    await confirm(one, 'Redeem', '2580', one === other ? 'has been redeemed!' : 'Could not complete')
    await one.page.getByRole('button', { name: '0 of 3 stamps' }).waitFor()
  }
})
