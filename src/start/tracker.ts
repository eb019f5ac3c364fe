import { phone } from '../bridge/phone.ts'
import { withPhone } from '../core/device.ts'

/** Starts the web-analytics tracker of the native shell, when it has one. */
export function startTracker(accountId: string): void {
  console.log(`Starting Tracker With AccountID: ${accountId}`)
  withPhone(() => phone()?.plugins.webAnalytics?.startTracker(accountId))
  console.log(`Started Tracker With AccountID: ${accountId}`)
}
