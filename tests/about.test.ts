import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

/** Notes where the player would go instead of going there. */
const noteWaysOut = () => {
  const { vl } = globalThis as unknown as { vl: { leave: Record<'go' | 'open', (address: string) => void> } }
  const ways: string[] = []
  vl.leave.go = vl.leave.open = (address) => ways.push(address)
  Object.assign(globalThis, { ways })
}

test('the business card leads to the business', async () => {
  const address = [{ line1: "St Ann's & Sons", postcode: 'HY4 2WR' }]
  const { page } = await stage.player({
    about: {
      address,
      phone_number: '+44 (0)1632 960142',
      // A week and a day with gaps.
      opening_times_details: { 4: { 0: '08:00', 1: '15:00', 4: '18:30', 5: '22:00' } },
    },
    stored: { app_wrenfold_userAcceptedgeoLocationPreferences: 'false' },
  })
  await page.evaluate(noteWaysOut)
  await page.getByRole('tab', { name: 'Find us' }).tap()
  for (const name of ['Directions', 'Call Now', 'Go Online', 'Send Email']) {
    await page.getByRole('button', { name }).tap()
    // Pages outside open only when the user agrees.
    if (/Directions|Online/.test(name)) await page.getByRole('button', { name: 'OK' }).last().tap()
  }
  expect(await page.evaluate('ways')).toEqual([
    'https://maps.player.example/?saddr=My+location&daddr=St%20Anns%20%26%20Sons,,,,HY4%202WR',
    'tel:+44 1632 960142',
    'https://wrenfold.example/',
    'mailto:hello@wrenfold.example?subject=',
  ])
  expect(await page.getByRole('row').allInnerTexts()).toEqual(
    expect.arrayContaining(['Monday\tClosed', 'Friday\t08:00 - 15:00,\u00a018:30 - 22:00']),
  )
})

test('without details, the card has a name only, and asking for contact leads to it', async () => {
  const { business_name, app_country_code } = await stage.services.document('wrenfold', 'about')
  await stage.services.answer({ path: 'getAbout.php', body: { business_name, app_country_code } })
  const { page } = await stage.player()
  await page.evaluate('launchContactPopup()')
  await page.locator('.about_name', { hasText: 'Wrenfold Café' }).waitFor()
  expect(await page.locator('.aboutDetailsItemContainer').count()).toBe(0)
})

test('tables on the card can be read to their end, also in large letters', async () => {
  const description = '<table><tr><td>Wednesday<td>Afternoon<td>Kitchen</table>'
  const { page } = await stage.player({ textSize: 200, about: { description } })
  await page.getByRole('tab', { name: 'Find us' }).tap()
  const isInSight = (cell: Element) => {
    cell.closest('.aboutDetailsItemContainer')?.scrollTo(9999, 0)
    return cell.getBoundingClientRect().right <= innerWidth - 15
  }
  expect(await page.getByText('Kitchen').evaluate(isInSight)).toBe(true)
  expect(await page.getByText('18:30 - 22:00').evaluate(isInSight)).toBe(true)
})
