import { beforeEach, expect, test, vi } from 'vitest'
import { Form, TextField } from '../screen/fields.ts'
import { userSession } from '../services/session.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { alerts } from '../ui/alerts.ts'
import { requestAccountDeletion } from './accountDeletion.ts'
import { ForgottenPassword } from './forgottenPassword.ts'

let reply: unknown
const sent: Record<string, string>[] = []

beforeEach(() => {
  Element.prototype.animate = undefined as never
  sent.length = 0
  vi.stubGlobal('fetch', (_: string, { body }: { body?: URLSearchParams }) => {
    sent.push(Object.fromEntries(body ?? []))
    return reply === undefined ? Promise.reject(new Error()) : Promise.resolve(Response.json(reply))
  })
})

test.each([
  ['', {}, 'alert', ['', 'Please enter your username / email address']],
  [' ', { status: 'success' }, 'alertSuccess', ['A password reset link has been sent to your email address']],
  ['ann', { status: 'fail' }, 'alertApiError', [136]],
  ['ann', undefined, 'alertConnectionError', [236]],
] as const)('a password reset for "%s" answered by %j ends in %s', async (value, given, name, told) => {
  reply = given
  const alert = vi.spyOn(alerts, name).mockReturnValue(null)
  const form = new Form({ items: [new TextField({ name: 'username', value })] })
  await new ForgottenPassword({ form, usernameFieldName: 'username' }).requestForgottenPassword()
  expect(alert).toHaveBeenCalledWith(...told)
  expect(sent.map(({ user_email }) => user_email)).toEqual(value ? [value] : [])
})

test('an account is deleted only with the right password, which stays typed after a wrong one', async () => {
  const logout = vi.spyOn(sideMenu, 'logout_clear_list').mockReturnValue()
  const done = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const refused = vi.spyOn(alerts, 'alertError').mockReturnValue(null as never)
  const field = () => [...document.querySelectorAll<HTMLInputElement>('[name=confirm_password]')].at(-1)
  const press = () => [...document.querySelectorAll<HTMLElement>('._ref_confirm_delete')].at(-1)?.click()
  userSession.setSession({ userId: 1, userAccessToken: 'a' })

  await requestAccountDeletion.showConfirmation()
  press()
  expect(field()?.closest('.error')).not.toBeNull()
  expect(sent).toEqual([])

  reply = { success: false, error_code: 'invalid_confirmation_code', error_uid: 31 }
  Object.assign(field() ?? {}, { value: 'teacup' })
  press()
  await vi.waitFor(() => expect(refused).toHaveBeenCalled())
  expect(refused.mock.calls[0]?.[2]).toBe(31)
  refused.mock.calls[0]?.[3]?.()
  await vi.waitFor(() => expect(field()?.value).toBe('teacup'))

  reply = { success: true }
  press()
  await vi.waitFor(() => expect(done).toHaveBeenCalledWith('Complete', expect.any(String)))
  expect(logout).toHaveBeenCalledWith('yes')
})

test.each([
  ['gone', { success: false, error: 'invalid_auth' }, 'Complete'],
  ['still there', { success: true }, undefined],
])('a deletion whose answer is lost looks for the account: it is %s', async (_, account, told) => {
  vi.spyOn(sideMenu, 'logout_clear_list').mockReturnValue()
  const done = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  done.mockClear()
  const failed = vi.spyOn(alerts, 'alertApiError').mockReturnValue(null as never)
  failed.mockClear()
  userSession.setSession({ userId: 1, userAccessToken: 'a' })
  vi.stubGlobal('fetch', (address: string) =>
    address.includes('getUserAccountDetails')
      ? Promise.resolve(Response.json(account))
      : Promise.reject(new Error()),
  )
  await requestAccountDeletion.showConfirmation('teacake')
  ;[...document.querySelectorAll<HTMLElement>('._ref_confirm_delete')].at(-1)?.click()
  await vi.waitFor(() => expect(done.mock.calls.length + failed.mock.calls.length).toBe(1))
  expect(done.mock.calls[0]?.[0]).toBe(told)

  // A refused login says nothing of the next user's account.
  userSession.setSession({ userId: 2, userAccessToken: 'b' })
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ success: false, error: 'invalid_auth' })))
  failed.mockClear()
  await requestAccountDeletion.showConfirmation('flapjack')
  ;[...document.querySelectorAll<HTMLElement>('._ref_confirm_delete')].at(-1)?.click()
  await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce())
})
