import { afterEach, expect, test, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { initTasks } from '../core/initTasks.ts'
import { local } from '../core/local.ts'
import { AppcodeCache } from '../core/serverCaches.ts'
import { ownAppcode, settings } from '../core/settings.ts'
import { navigate } from '../shell/navigate.ts'
import { alerts } from '../ui/alerts.ts'
import { URLSchemeHandler } from './deepLinks.ts'

const preview = `player://${settings.previewCommandName}`
const message = `player://${settings.alertCommandName}`

afterEach(() => {
  Object.assign(settings, { IS_PREVIEW_APP: false, appcode: ownAppcode })
  delete calls.openOtherApp
})

test.each([
  ['player://a/b/c?x=1&y=a%20b+c=d&x=%zz&__proto__', 'a b c', { x: '%zz', y: 'a b+c', ['__proto__']: '' }],
  ['player://a/', 'a', {}],
  ['player:///a?u=http://b?c', '/a', { u: 'http://b?c' }],
  ['player://', undefined, undefined],
  ['player:a', undefined, undefined],
])('the command of %s', (address, path, params) => {
  const command = URLSchemeHandler.parse(address)
  const names: string[] = []
  for (let part = command ?? null; part; part = part.sub) names.push(part.name)
  expect(names.join(' ') || undefined).toBe(path)
  expect(Object.entries(command?.params ?? {})).toEqual(Object.entries(params ?? {}))
})

test('waiting addresses run in order, and any page that opens one gets its words shown, not its markup', () => {
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  initTasks.isReady = false
  Object.assign(globalThis, {
    vl_URLSchemeHandler_queue: [message, 'player://constructor', `${message}?title=Hi&msg=<b>Hello</b>`],
  })
  URLSchemeHandler.init()
  expect(alert).not.toHaveBeenCalled()
  initTasks.isReady = true
  initTasks.run()
  expect(alert.mock.calls).toEqual([
    ['Alert', 'provoked an alert'],
    ['Hi', '&lt;b&gt;Hello&lt;/b&gt;'],
  ])
})

test('a link changes the preview player to a tab of another app, also out of a preview', () => {
  vi.spyOn(AppcodeCache, 'clear').mockResolvedValue()
  const open = vi.fn()
  calls.openOtherApp = open
  URLSchemeHandler.process(`${preview}/bakery`)
  expect(open).not.toHaveBeenCalled()

  settings.IS_PREVIEW_APP = true
  settings.appcode = 'previewed'
  URLSchemeHandler.process(`${preview}/`)
  URLSchemeHandler.process(`${preview}/bakery/tab/12`)
  const login = { username: 'bakery', password: '', appcode: 'bakery', deviceid: null }
  expect(open.mock.calls).toEqual([[ownAppcode, login]])
  expect(settings.appcode).toBe('previewed')

  const change = vi.spyOn(navigate, 'changeToTab').mockReturnValue(true)
  settings.appcode = 'bakery'
  navigate.processTabChangeCache()
  expect(change).toHaveBeenCalledWith('12')
  expect(local.getItem('refresh_tabChange')).toBeNull()
})
