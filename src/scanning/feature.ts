import type { Feature } from '../core/feature.ts'
import { publishModule } from '../core/publish.ts'
import { QrScanner, qrScanner } from './qrScanner.ts'

/** QR codes, for the tabs that scan. */
export const feature: Feature = {
  publish: () => publishModule('webapp', { QrScanner, qrScanner }),
  calls: {
    scan: (success, error) => qrScanner.scan(success, error),
    setupQrScanner: (options) => qrScanner.setupQrScanner(options),
  },
}
