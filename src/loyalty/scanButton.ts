import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import type { Button } from '../screen/index.ts'
import { messages } from './messages.ts'

/** Has a button start a scan: with the phone's scanner at a tap, in a browser once a photo of the code has been chosen. */
export function scanOnTap(button: Button, startScan: () => void): Button {
  if (platformInfo.isNative()) return button.on('tap', startScan)
  const prepare = () => calls.setupQrScanner?.({ button: button.el, begin_scan_callback: startScan })
  return button.on('render', () => setTimeout(prepare))
}

/** Reads a QR code and hands on its text. A scan that was called off ends silently, one that failed with a message. */
export function scanText(
  onText: (text: string) => void,
  failure = 'Scan failed, please try again [newline]',
): void {
  const fail = () => messages.tell('Error', failure)
  if (!calls.scan) fail()
  calls.scan?.(({ cancelled, text }) => {
    if (cancelled) return
    if (text) onText(text)
    else fail()
  }, fail)
}
