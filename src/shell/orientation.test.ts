import { afterEach, expect, it, vi } from 'vitest'
import { platformInfo } from '../core/platformInfo.ts'
import { widgetMode } from '../core/widgetMode.ts'
import { Orientation } from './orientation.ts'

const turn = (angle: number | undefined) => vi.stubGlobal('orientation', angle)

afterEach(() => {
  document.body.className = ''
})

it('starts an installed app again that was launched in landscape, once', () => {
  vi.spyOn(platformInfo, 'isAppInstalled').mockReturnValue(true)
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  const orientation = new Orientation()
  turn(90)
  orientation.captureInitialOrientation()
  expect(document.body.className).toBe('orientation90')
  for (const angle of [0, -90, 180]) {
    turn(angle)
    orientation.orientationChanged()
    expect(document.body.className).toBe(`orientation${angle}`)
  }
  expect(reload).toHaveBeenCalledOnce()
})

it('judges by the window when the browser reports no angle, and lets a widget lie on its side', () => {
  turn(undefined)
  vi.stubGlobal('innerWidth', 800)
  vi.stubGlobal('innerHeight', 400)
  const orientation = new Orientation()
  expect(orientation.determineCurrentOrientation()).toBe(-90)
  vi.spyOn(widgetMode, 'shouldAllowLandscape').mockReturnValue(1)
  orientation.captureInitialOrientation()
  expect(document.body.className).toBe('')
})

it('uncovers the app when the wide window of a browser without angles is made narrow', () => {
  vi.stubGlobal('innerWidth', 800)
  vi.stubGlobal('innerHeight', 400)
  const orientation = new Orientation()
  orientation.captureInitialOrientation()
  orientation.bindEvents()
  vi.stubGlobal('innerWidth', 300)
  window.dispatchEvent(new Event('resize'))
  expect(document.body.className).toBe('orientation0')
})
