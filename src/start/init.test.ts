import { beforeEach, expect, test, vi } from 'vitest'
import { appState } from '../core/appState.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { errors } from '../core/errors.ts'
import { registry } from '../core/registry.ts'
import { simulatorCommunicator } from '../services/simulator.ts'
import { state } from '../core/state.ts'
import { Analytics } from '../services/analytics.ts'
import { dispatch } from '../shell/dispatch.ts'
import { navigate } from '../shell/navigate.ts'
import { feature, page, startTestApp } from '../shell/testApp.fixture.ts'
import { alerts } from '../ui/alerts.ts'
import { init } from './init.ts'
import { paypalReturn } from './paypalReturn.ts'
import { pendingActions } from './pendingActions.ts'
import { position } from '../services/position.ts'

beforeEach(() => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()))
  vi.spyOn(position, 'getLocation').mockReturnValue(undefined)
  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  vi.spyOn(console, 'log').mockReturnValue(undefined)
})

test('opens the home tab, tells of it once, and keeps the tab that the user left', async () => {
  const home = page('2', { name: 'index', label: 'Home' })
  await startTestApp([page('1'), home])
  registry.use([
    {
      name: 'test',
      types: [],
      isCommon: true,
      load: () =>
        Promise.resolve({
          feature: {
            tabTypes: { ...feature.tabTypes, index: feature.tabTypes!.page! },
            restore: () => {
              throw new Error('damaged')
            },
          },
        }),
    },
  ])
  await registry.loadCommon()
  local.setItem('refresh_tabChange', 'left')
  local.setItem('prev_orders', '[{}]')
  const tracked = vi.spyOn(Analytics, 'trackTabSwitch').mockReturnValue(undefined)
  const told = vi.spyOn(simulatorCommunicator, 'sendMessage').mockReturnValue(undefined)
  const isExpired = vi.spyOn(appState, 'hasRestoreStateExpired')
  const reported = vi.spyOn(errors, 'report').mockReturnValue()
  init.init()
  expect(reported).toHaveBeenCalledOnce()
  expect(state.mainApp?.activeItem?.tabType).toBe('index')
  expect(local.getItem('refresh_tabChange')).toBe('left')
  expect(isExpired).toHaveReturnedWith(true)
  expect(tracked).toHaveBeenLastCalledWith('Home', '2')
  expect(told).toHaveBeenCalledWith({ event: 'tabChange', tabId: '2', tab_data: home })
  expect(local.getItem('first_offer_redeemed')).toBe('true')
  expect(state.app.isReady).toBe(false)
  await vi.waitFor(() => expect(state.app.isReady).toBe(true))
})

test('side navigation opens its first entry', async () => {
  const more = page('more', { name: 'more', pages: [page('1'), page('2')] })
  await startTestApp([more], { navigation: 'side' })
  const shown = vi.spyOn(dispatch, 'showWidget').mockReturnValue(undefined)
  const tracked = vi.spyOn(Analytics, 'trackTabSwitch').mockReturnValue(undefined)
  init.init()
  expect(shown).toHaveBeenCalledWith(more.pages?.[0])
  expect(tracked).not.toHaveBeenCalled()
  expect(state.json_AboutInfo?.no_about_btn).toBe('true')
})

test.each([
  ['cart_pay_complete', { success: true, paypal_payment_success: true }, 'cart'],
  ['basket_paypalSuccess', { success: true, paypal_payment_success: true }, 'basket Order Complete'],
  ['submitBooking', { success: true, paypal_payment_success: true }, 'Booking Complete'],
  ['submitBooking', { success: false }, ''],
  // The rows come back to the basket.
  ['basket_paypalSuccess', { success: true, paypal_payment_success: false }, ''],
  ['submitBooking', 'Not JSON', undefined],
])('a payment made on another page: %s, %j', async (reference, reply, expected) => {
  localStorage.clear()
  const done: unknown[] = []
  calls.cart_pay_complete = () => done.push('cart')
  calls.basket_purchaseCompleted = () => done.push('basket')
  vi.spyOn(alerts, 'alert').mockImplementation((title) => {
    done.push(title)
    return null
  })
  vi.stubGlobal('fetch', () =>
    Promise.resolve(new Response(typeof reply === 'string' ? reply : JSON.stringify(reply))),
  )
  local.setItem('webappPaypalCallback_actionId', '77')
  local.setItem('webappPaypalCallback_callbackReference', reference)
  local.setItem('json_ProductAdded_forShopping', '[{"id":1}]')
  await paypalReturn.check('77')
  expect(done.join(' ')).toBe(expected ?? '')
  // An answer that can't be read is asked for again at the next start.
  expect(local.getItem('webappPaypalCallback_actionId')).toBe(expected === undefined ? '77' : '')
  const hasBasket = reference === 'basket_paypalSuccess'
  expect(local.getItem('json_ProductAdded_forShopping')).toBe(hasBasket ? null : '[{"id":1}]')
})

test('what the native shell asked for too early runs once the phone is ready; the rest stays', () => {
  const selected = vi.spyOn(navigate, 'selectTab').mockImplementation((tab) => {
    if (tab === '8') throw new Error('No such tab')
    return undefined
  })
  const broken = { name: 'openTab', args: ['8'] }
  const asked = [null, broken, { name: 'constructor' }, { name: 'openTab', args: ['7'] }]
  const shell = globalThis as { app_pendingActions?: unknown }
  shell.app_pendingActions = asked
  state.app_ready = false
  pendingActions.processAppPendingActions()
  expect(shell.app_pendingActions).toBe(asked)
  state.app_ready = true
  pendingActions.processAppPendingActions()
  expect(selected).toHaveBeenLastCalledWith('7')
  expect(shell.app_pendingActions).toEqual([null, broken, { name: 'constructor' }])
  delete shell.app_pendingActions
})

test('a paid order settles the loyalty that it has redeemed and earned, though the page was loaded anew', async () => {
  const settled: unknown[] = []
  calls.cart_pay_complete = () => settled.push(state.redeem_discount_value, state.addToLoyalty)
  vi.stubGlobal('fetch', () =>
    Promise.resolve(Response.json({ success: true, paypal_payment_success: true })),
  )
  const kept = {
    actionId: 77,
    callbackReference: 'cart_pay_complete',
    redeemedLoyalty: 3.5,
    grantedLoyalty: 0,
  }
  for (const [name, value] of Object.entries(kept)) local.setItem(`webappPaypalCallback_${name}`, value)
  await paypalReturn.check('77')
  expect(settled).toEqual([3.5, 0])
  expect(local.getItem('webappPaypalCallback_redeemedLoyalty')).toBe('')
  Object.assign(state, { redeem_discount_value: 0, addToLoyalty: false })
})
