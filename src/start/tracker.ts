import { phone } from '../bridge/phone.ts'

/** Starts the web-analytics tracker of the native shell, when it has one. */
export function startTracker(accountId: string): void {
  console.log(`Starting Tracker With AccountID: ${accountId}`)
  phone()?.plugins.webAnalytics?.startTracker(accountId)
  console.log(`Started Tracker With AccountID: ${accountId}`)
}
