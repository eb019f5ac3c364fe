import { simulatorCommunicator } from '../services/simulator.ts'
import type { Tab } from '../core/types.ts'
import { Analytics } from '../services/analytics.ts'

/** What every way to open a tab begins with. */

export function pauseVideos(): void {
  for (const video of document.querySelectorAll('video')) video.pause()
}

/** Tells the analytics and the page around the player which tab opens. */
export function reportTab(tab: Tab | undefined): void {
  Analytics.trackTabSwitch(tab?.label ?? '', tab?.tab_id)
  simulatorCommunicator.sendMessage({ event: 'tabChange', tabId: tab?.tab_id, tab_data: tab })
}
