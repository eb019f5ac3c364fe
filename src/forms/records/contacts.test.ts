import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import { alerts } from '../../ui/alerts.ts'
import { openContacts } from './contacts.ts'

const page = globalThis as { plugins?: object }

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  delete page.plugins
  vi.useRealTimers()
})

test('contacts get the message of their tab on all their mobile phones', async () => {
  await startTestApp([])
  const told: string[] = []
  vi.spyOn(alerts, 'alert').mockImplementation((title, message) => (told.push(`${title}: ${message}`), null))
  const sender = { send: vi.fn() }
  const phones = (...numbers: [string, string][]) => numbers.map(([type, value]) => ({ type, value }))
  const people = [
    { name: { formatted: 'Ann' }, phoneNumbers: phones(['mobile', '1'], ['home', '2'], ['mobile', '3']) },
    { name: { formatted: 'Bill' }, phoneNumbers: null },
    { name: { formatted: 'Cleo' }, phoneNumbers: phones(['mobile', '4']) },
  ]
  page.plugins = {
    smsSender: sender,
    contacts: { find: (_: string, found: (all: object[]) => void) => found(people) },
  }
  const opt = JSON.stringify({ message: { type: 'string', value: 'Supper at 8' } })
  const tab = { tab_id: '5', name: 'contacts', label: 'Friends', tab_parent_id: '0', opt }
  const panel = openContacts('Friends', { tab, show: true })
  await vi.advanceTimersByTimeAsync(10)
  const tap = async (text: string) => {
    const places = [...panel.el.querySelectorAll<HTMLElement>('.x-list-row, .header_bar button')]
    places.find(({ textContent }) => textContent.includes(text))?.click()
    await vi.advanceTimersByTimeAsync(600)
  }
  await tap('Send')
  await tap('Bill')
  await tap('Send')
  expect(told.splice(0)).toEqual([
    'No Contacts Selected: Please select one or more contacts.',
    'No Mobile Numbers Found: None of the selected contacts have mobile numbers',
  ])
  await tap('Cleo')
  await tap('Ann')
  await tap('Send')
  expect(sender.send.mock.lastCall?.slice(0, 2)).toEqual(['4,1,3', 'Supper at 8'])
})
