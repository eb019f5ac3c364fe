import type { Feature } from '../../core/feature.ts'
import { publishNames } from './names.ts'
import './radio.css'
import { stopLockedStream, streaming } from './streaming.ts'

export const feature: Feature = {
  publish: publishNames,
  onUserChange: stopLockedStream,
  calls: { stopRadio: () => streaming.player?.stop() },
  tabTypes: {
    streaming: {
      bar: (tab) => streaming.open(tab.label, { isMainTab: true, tab }),
      list: (tab) => streaming.open(tab.label, { tab }),
    },
  },
}
