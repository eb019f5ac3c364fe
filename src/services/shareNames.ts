import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import { share, shareNames, webSharing } from './share.ts'

/** Nothing is shared before the app stands: the code for it comes with the first features. */
export const feature: Feature = {
  publish() {
    publish(shareNames)
    publishModule('native', share)
    publishModule('webapp', webSharing)
  },
  calls: {
    socialShare: (options) => share.socialShare(options),
    shareViaSMS: (options) => share.socialShare.shareViaSMS(options),
  },
}
