import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { link, type MailOptions } from './link.ts'
import { simulatorWarning } from './simulator.ts'
import { state } from '../core/state.ts'

const page = { href: '' }
beforeEach(() => {
  page.href = ''
  vi.stubGlobal('location', page)
  state.json_AboutInfo = { about_email: 'shop@a.test' }
})
afterEach(() => {
  state.json_AboutInfo = undefined
})

test.each<[MailOptions | undefined, string]>([
  [undefined, 'mailto:shop@a.test?subject='],
  [{ email: null, subject: null }, 'mailto:shop@a.test?subject='],
  [{ email: '', subject: 'Hi' }, 'mailto:shop@a.test?subject=Hi'],
  [
    { email: 'a@b.test', subject: '50%20off & 5% more\r\n#1' },
    'mailto:a@b.test?subject=50%20off %26 5%25 more%0D%0A%231',
  ],
  [{ email: 'a@b.test?subject=Hello' }, 'mailto:a@b.test?subject=Hello'],
  [{ email: 'a@b.test?cc=c@b.test', subject: 'Hi' }, 'mailto:a@b.test?cc=c@b.test&subject=Hi'],
])('mail to %j', (options, address) => {
  vi.spyOn(simulatorWarning, 'show').mockReturnValue(false)
  link.mailto(options)
  expect(page.href).toBe(address)
})

test('the simulator stops it', () => {
  const show = vi.spyOn(simulatorWarning, 'show').mockReturnValue(true)
  link.mailto()
  link.mailto({ origin: simulatorWarning.ABOUT })
  expect(page.href).toBe('')
  expect(show.mock.calls).toEqual([
    [{ origin: simulatorWarning.MAIL_TO }],
    [{ origin: simulatorWarning.ABOUT }],
  ])
})
