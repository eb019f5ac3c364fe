import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../bridge/phone.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { debounce } from '../core/tools/debounce.ts'
import { QrScanner } from './qrScanner.ts'

vi.mock('../bridge/phone.ts', { spy: true })

beforeEach(() => {
  vi.useFakeTimers()
  debounce.cancel('tools_qrscanner_scan')
  return () => vi.useRealTimers()
})

test.each([
  ['iOS', 1],
  ['Android', 0],
])('the scanner of %s opens once for taps within a second', (os, options) => {
  const scan = vi.fn()
  vi.spyOn(platformInfo, 'isNative').mockImplementation((asked) => !asked || asked === os)
  vi.mocked(phone).mockReturnValue({ plugins: { scanner: { scan } } })
  const scanner = new QrScanner()
  const [success, error] = [vi.fn(), vi.fn()]
  // A dropped tap doesn't lengthen the second.
  for (const pause of [300, 900]) {
    scanner.scan(success, error)
    vi.advanceTimersByTime(pause)
  }
  expect(scan.mock.calls).toEqual([[success, error, ...Array<unknown>(options).fill(expect.anything())]])
  scanner.scan(success, error)
  expect(scan).toHaveBeenCalledTimes(2)

  vi.mocked(phone).mockReturnValue({ plugins: {} })
  vi.advanceTimersByTime(1000)
  scanner.scan(success, error)
  expect(error).toHaveBeenCalledOnce()
})

test('each button has one file input, also when it is set up again', () => {
  const buttons = [document.createElement('button'), document.createElement('button')]
  const scanner = new QrScanner()
  const setUp = () => scanner.setupQrScanner({ button: buttons, begin_scan_callback: () => {} })
  setUp()
  const id = setUp()
  expect(buttons.map((button) => button.querySelectorAll('input').length)).toEqual([1, 1])
  expect(buttons[0]?.querySelector('input')?.id).toBe(id)
})
