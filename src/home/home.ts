import type { Panel } from '../screen/index.ts'
import { share } from '../services/share.ts'
import { openTabScreen } from '../shell/tabScreen.ts'
import { HomeWidget, type HomeOptions } from './homeWidget.ts'

/** The app's front page. */
export const home = {
  HomeWidget,

  open(title: string, options: HomeOptions = {}): Panel {
    return openTabScreen(new home.HomeWidget(title, options), options)
  },

  /** For the owner's tiles. */
  homeButton_SMSshare(shareMessage: string): void {
    share.socialShare.shareViaSMS({ shareMessage })
  },
}
