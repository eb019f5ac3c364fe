import { expect, test } from 'vitest'
import { state } from '../core/state.ts'
import { wait } from '../core/wait.ts'
import { mainPanel } from '../shell/mainPanel.ts'
import { openTestApp, page } from '../shell/testApp.fixture.ts'
import { selectTab } from './behindLogin.ts'

test.each([
  ['opens the tab that was locked', false, '2'],
  ['leads back to the cart that has waited for it', new Date(), '1'],
])('a login %s', async (_, returnToCartUntil, expected) => {
  const app = await openTestApp([page('1'), page('2')])
  Object.assign(state, { returnToCartUntil })
  selectTab(page('2'))
  // The account's details have come, and the cart is on show.
  state.returnToCartUntil = false
  await wait(300)
  expect(mainPanel.tabOf(app.activeItem)?.tab_id).toBe(expected)
})
