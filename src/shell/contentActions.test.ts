import { beforeEach, describe, expect, it, vi, type MockInstance } from 'vitest'
import { leave } from '../core/leave.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { SelectField } from '../screen/fields.ts'
import { browser } from '../services/browser.ts'
import { alerts } from '../ui/alerts.ts'
import { contentActions, type ContentActionPayload } from './contentActions.ts'
import { navigate } from './navigate.ts'

let refused: MockInstance

beforeEach(() => {
  localStorage.clear()
  refused = vi.spyOn(alerts, 'alertSorry').mockReturnValue(undefined as never)
  vi.spyOn(navigate, 'changeToTabType').mockReturnValue(true)
})

it('refuses what is no action, its own name included', () => {
  const run = vi.spyOn(contentActions, 'do')
  for (const type of ['do', 'toString', 'unknown', undefined]) contentActions.do({ type })
  contentActions.do(null as never)
  expect(refused).toHaveBeenCalledTimes(4)
  expect(run).toHaveBeenCalledTimes(5)
})

it.each([
  [true, { type: 'web_overlay' }, '_overlay'],
  [true, { type: 'web_overlay', mode_external: true }, '_external'],
  [true, { type: 'web_link' }, '_external'],
  [false, { type: 'web_overlay' }, '_external'],
])('in the native shell (%s) %j opens a page as %s', (isNative, payload, mode) => {
  vi.spyOn(platformInfo, 'isNative').mockReturnValue(isNative)
  const open = vi.spyOn(browser, 'open').mockReturnValue(undefined)
  contentActions.do(payload)
  expect(open).not.toHaveBeenCalled()
  contentActions.do({ ...payload, url: 'https://page.example' })
  expect(open).toHaveBeenCalledWith({ mode, url: 'https://page.example' })
})

it('calls a business without the nought that only callers at home dial', () => {
  const go = vi.spyOn(leave, 'go').mockReturnValue()
  contentActions.do({ type: 'contact_call', phone: '+44 (0)1632 960142' })
  expect(go).toHaveBeenCalledWith('tel:+44 1632 960142')
})

describe('opening the menu at a location', () => {
  const options = [
    { value: '7', text: 'Harbour' },
    { value: '8', text: ' Station ' },
  ]

  it.each<[ContentActionPayload, string | undefined]>([
    [{ location_id: 7 }, '7'],
    [{ location_id: 7, location_name: 'Station' }, '8'],
    [{ location_name: 'Station' }, '8'],
    [{ location_name: 'Elsewhere' }, undefined],
  ])('%j chooses %s', (payload, chosen) => {
    const changed = vi.fn()
    const field = new SelectField({
      id: 'menu_location_select',
      name: 'location',
      options,
      listeners: { change: changed },
    })
    contentActions.openMenuWithLocation(payload)
    expect(changed.mock.calls).toEqual(chosen ? [[field, chosen]] : [])
    if (!chosen) return
    // The same again changes nothing.
    local.setItem('takeaway_locationID', chosen)
    contentActions.openMenuWithLocation(payload)
    expect(changed).toHaveBeenCalledOnce()
    field.destroy()
  })

  it('chooses in the menu on show, where each menu has such a field', () => {
    const fields = [1, 2].map(
      () => new SelectField({ id: 'menu_location_select', name: 'location', options }),
    )
    fields[0]?.show()
    contentActions.openMenuWithLocation({ location_id: 8 })
    expect(fields.map((field) => field.getValue())).toEqual(['8', '7'])
    for (const field of fields) field.destroy()
  })

  it('opens the menu that has it', () => {
    const open = vi.spyOn(navigate, 'changeToTab').mockReturnValue(true)
    const menus = options.map(({ value, text }) => ({
      tab_id: `1${value}`,
      name: 'menu',
      locations: [{ location_id: value, location_name: text }],
    }))
    state.json_Tab_buf = { tabs: menus as never }
    contentActions.openMenuWithLocation({ location_name: 'Station' })
    expect(open).toHaveBeenCalledExactlyOnceWith('18')
    state.json_Tab_buf = undefined
  })
})
