import type { Feature } from '../../core/feature.ts'
import { publish, publishModule } from '../../core/publish.ts'
import { audio } from './audioPlayer.ts'
import './radio.css'
import { stopLockedStream, streaming } from './streaming.ts'

export const feature: Feature = {
  publish() {
    publishModule('', audio)
    publish(streaming)
  },
  onUserChange: stopLockedStream,
  tabTypes: {
    streaming: {
      bar: (tab) => streaming.createStreamingWidgetTab(tab.label, { isMainTab: true, tab }),
      list: (tab) => streaming.createStreamingWidgetTab(tab.label, { tab }),
    },
  },
}
