import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

/** Taps on events count a second after their tab has come. */
const tapGuard = 1100

const button = ({ page }: Player, name: string) => page.getByRole('button', { name, exact: true })
const shows = ({ page }: Player, text: string) =>
  page.getByText(text).filter({ visible: true }).last().waitFor()

/** `place` counts those of that name: the first may be today, and have begun. */
async function openEvent(player: Player, tab: string, name: string, place = 0): Promise<void> {
  await player.open(tab)
  await player.page.waitForTimeout(tapGuard)
  await player.page.getByText(name, { exact: true }).filter({ visible: true }).nth(place).tap()
  await expect.poll(() => player.title()).toBe(name)
}

async function fillIn({ page }: Player): Promise<void> {
  await page.getByLabel('Name').fill('Ann')
  await page.getByLabel('E-mail').fill('ann@wrenfold.example')
}

const bookings = async () =>
  (await stage.services.requests('getBooking.php'))
    .map(({ form }) => form as { action: string; action_processed: string; data: Record<string, string> })
    .filter(({ action }) => action === 'book')

test('a timeslot is booked, enters the phone and stands among the own bookings', async () => {
  const player = await stage.player('wrenfold-events', {
    phone: 'Android',
    about: { app_timezone: 'Europe/Berlin' },
    before: () => fakePhone!.add({ calendar: { createEvent: null } }),
  })
  const { page } = player
  await player.open('My Bookings')
  await button(player, 'Make A Booking').tap()
  await openEvent(player, 'What’s On', 'Bread for Beginners', 1)
  await page.getByLabel('Time Slot').selectOption({ label: '13:00 - 15:30' })
  await shows(player, 'Fully Booked.')
  expect(await button(player, 'Request Booking').isVisible()).toBe(false)
  await page.getByLabel('Time Slot').selectOption({ label: '09:00 - 11:30' })
  await page.getByLabel('Places').selectOption('3')

  await button(player, 'Add to calendar').tap()
  const [entry] = await page.evaluate(() =>
    fakePhone!.calls.filter(([name]) => name === 'calendar.createEvent'),
  )
  expect(entry?.slice(1, 4)).toEqual(['Bread for Beginners', 'In the bakery', 'Bread for Beginners'])
  // The phone is in London.
  expect(entry?.[4]).toMatch(/ 08:00:00$/)
  await page.locator('.x-mask-loading').waitFor({ state: 'hidden' })

  await button(player, 'Request Booking').tap()
  await button(player, 'Book').tap()
  await shows(player, 'Please fill in all required fields correctly')
  await button(player, 'OK').tap()
  await fillIn(player)
  await page.waitForTimeout(1000)
  await button(player, 'Book').tap()
  await shows(player, 'See you there!')
  await shows(player, 'Places Left: 1')
  await shows(player, 'Booked')
  expect((await bookings())[0]?.data).toMatchObject({ name: 'Ann', places: '3', bookingPrice: '0' })
  await page.getByLabel('Time Slot').selectOption({ label: '16:00' })
  await button(player, 'Request Booking').waitFor()

  await player.phoneBack()
  await openEvent(player, 'My Bookings', 'Bread for Beginners')
  expect(await button(player, 'Request Booking').isVisible()).toBe(false)
})

test('PayPal takes the price of all places, and the door takes it later', async () => {
  const player = await stage.player('wrenfold-events')
  const { page } = player
  await openEvent(player, 'What’s On', 'Lantern Night')
  expect(await button(player, 'Request Booking').isVisible()).toBe(false)
  await player.back()
  await page.locator('.x-list-row', { hasText: 'Supper by the Water' }).nth(2).tap()
  await page.getByLabel('Places').selectOption('3')
  await shows(player, '£114.00')
  await button(player, 'Request Booking').tap()
  await fillIn(player)
  await page.getByLabel('Payment').selectOption('At the door')
  await button(player, 'Book').tap()
  await shows(player, 'See you there!')

  await player.back()
  await page.locator('.x-list-row', { hasText: 'Supper by the Water' }).nth(2).tap()
  await button(player, 'Request Booking').tap()
  await fillIn(player)
  await button(player, 'Book').tap()
  await page.getByText('asks for £38.00').waitFor()
  await page.getByRole('link', { name: 'Pay' }).tap()
  await player.ready()
  await shows(player, 'Your booking was successful')
  expect((await bookings()).map((one) => one.action_processed)).toEqual(['0', '2'])
})

test('places stay taken when somebody leaves the form without having paid', async () => {
  const player = await stage.player('wrenfold-events', { phone: 'Android' })
  await openEvent(player, 'What’s On', 'Supper by the Water', 1)
  await player.page.getByLabel('Places').selectOption('3')
  await button(player, 'Request Booking').tap()
  await fillIn(player)
  await button(player, 'Book').tap()
  await player.phoneCalled('childBrowser.showWebPage')
  await player.back()
  await shows(player, 'Places Left: 17')
  expect(await player.page.getByText('Booked', { exact: true }).isVisible()).toBe(false)
})

test('the calendar leads to the events of a day, also where the phone has another date', async () => {
  const player = await stage.player('wrenfold-events', { about: { app_timezone: 'Pacific/Auckland' } })
  const { page } = player
  await player.open('What’s On')
  await page.getByText('Calendar', { exact: true }).tap()
  await button(player, 'Next month').tap()
  const days = page.locator('.month_grid_day:not(.month_grid_other)', { has: page.locator('i') })
  await expect.poll(() => days.count()).toBeGreaterThan(4)
  // Every Friday has its supper.
  const friday = page.locator('.month_grid_day:nth-child(7n + 5)').nth(2)
  const number = (await friday.locator('span').first().textContent()) ?? ''
  await friday.tap()
  await expect.poll(() => player.title()).toMatch(new RegExp(`^${number.padStart(2, '0')}/`))
  await page.locator('.x-list-row:visible', { hasText: 'Supper by the Water' }).tap()
  await shows(player, `On ${number.padStart(2, '0')}/`)
  await player.back()
  await player.back()
  expect(await friday.getAttribute('aria-pressed')).toBe('true')
})

test('without a connection the events on show stay, and missing ones can be asked for again', async () => {
  const player = await stage.player('wrenfold-events')
  const { page } = player
  await player.offline()
  await player.open('What’s On')
  const retry = button(player, 'Try Again')
  await retry.waitFor()
  await player.online()
  await retry.tap()
  await shows(player, 'Supper by the Water')

  await player.offline()
  await player.swipe(page.locator('.x-scroller:visible').last(), 'down')
  await shows(player, '[226]')
  await button(player, 'OK').tap()
  await shows(player, 'Supper by the Water')
  // Coming back to the tab asks silently.
  await player.open('Home')
  await player.open('What’s On')
  await page.waitForTimeout(300)
  expect(await page.getByText('[226]').isVisible()).toBe(false)
  await shows(player, 'Supper by the Water')
})
