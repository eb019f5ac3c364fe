import { expect, test } from 'vitest'
import { calls } from '../../core/calls.ts'
import { savedCopies } from '../../core/savedCopies.ts'
import { state } from '../../core/state.ts'
import { page } from '../../shell/testApp.fixture.ts'
import { loyaltyPage } from './loyalty.ts'

test('the page sums up the credit and each loyalty tab, anew when the user comes back from one', () => {
  const opened: unknown[] = []
  let back = () => {}
  let earned = ''
  state.json_AboutInfo = { loyalty_percent: '5' }
  state.currency = { symbol: '&pound;', decimal_places: '2', decimal_separator: '.' }
  state.tabsIDs_in_app = ['7']
  state.json_Tab_buf = { tabs: [page('7', { name: 'loyalty', label: 'Ann’s "Card"' })] }
  const entry = (loyalty_tab_id: string) => ({
    loyalty_tab_id,
    loyalty_tab_info: { messages: { loyalty: 'Collect <b>points</b>' } },
  })
  savedCopies.saveAppConfInfo('loyalty', JSON.stringify([entry('7'), entry('8')]))
  // On a new phone the menu itself may still be on its way.
  Object.assign(calls, {
    account_getLoyalty: () => 0,
    loyaltyTotals: () => ({}),
    loyaltyAmounts: () => earned,
    openLoyaltyTab(title: string, id: string, isMain: boolean, options: { onBackFunction: () => void }) {
      opened.push([title, id, isMain])
      back = options.onBackFunction
    },
  })

  const panel = loyaltyPage().show()
  const rows = () => [...panel.el.querySelectorAll('.action_row_text')].map((row) => row.textContent.trim())
  expect(rows()).toEqual([
    expect.stringMatching(/^Order Loyalty\s+Balance: £0\.00$/),
    expect.stringMatching(/^Ann’s "Card"\s+Collect points$/),
  ])
  ;[...panel.el.querySelectorAll('button')].at(-1)?.click()
  expect(opened).toEqual([['Ann’s "Card"', '7', false]])
  earned = '1 point, 2 check-ins'
  back()
  expect(rows()[1]).toMatch(/You have earned:\s+1 point, 2 check-ins$/)
})
