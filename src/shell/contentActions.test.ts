import { beforeEach, describe, expect, it, vi, type MockInstance } from 'vitest'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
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
})
