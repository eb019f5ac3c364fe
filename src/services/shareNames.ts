import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import { moveMethods } from '../core/publishedMethods.ts'
import { share, shareNames, SocialSharing, webSharing } from './share.ts'

/** Nothing is shared before the app stands: the code for it comes with the first features. */
export const feature: Feature = {
  publish() {
    publish(shareNames, [], {
      webappSharingDialog: 'dialog',
      Tweet: 'shareOnTwitter',
      FBShare: 'shareOnFacebook',
    })
    publishModule('native', share)
    publishModule('webapp', webSharing)
    moveMethods(SocialSharing, { _getSmsUrl: 'smsAddress', _getEmailUrl: 'emailAddress' })
  },
  calls: {
    socialShare: (options) => share.socialShare(options),
    shareViaSMS: (options) => share.socialShare.shareViaSMS(options),
  },
}
