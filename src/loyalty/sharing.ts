import type { Tab } from '../core/types.ts'
import { share } from '../services/share.ts'
import { alerts } from '../ui/alerts.ts'
import { loyaltyStore } from './loyaltyStore.ts'

const FACEBOOK = 0
const TWITTER = 1
/** How long a choice keeps a second one out, in ms. */
const clickGuard = 2000

/** Tells the user what has been earned, and offers to share it. */
export const sharing = {
  canChoose: true,

  /** `onShared` runs once the user has shared it; only the native shell tells. */
  offer(tab: Tab, successText: string, shareText: string, onShared: () => void): void {
    const networks: Record<string, number> = { facebook: FACEBOOK, twitter: TWITTER }
    new alerts.MessageBox({
      title: 'Success',
      message: `${successText.replace(/\[newline\]/gi, '<br>&emsp;')}<br>Share this!`,
      buttons: [
        { text: 'Facebook', itemId: 'facebook' },
        { text: 'Twitter', itemId: 'twitter' },
        // What the phone's back key chooses.
        { text: 'Skip', itemId: 'cancel' },
      ],
      callback: (choice) => {
        if (!sharing.canChoose) return
        sharing.canChoose = false
        setTimeout(() => (sharing.canChoose = true), clickGuard)
        const network = networks[choice]
        if (network !== undefined) sharing.post(tab, network, shareText, onShared)
      },
    })
  },

  post(tab: Tab, network: number, shareMessage: string, onShared: () => void): void {
    const link = loyaltyStore.message(tab.tab_id, 'url')
    const shareLink = link && link !== 'null' ? link : undefined
    const { shareViaFacebook, shareViaTwitter } = share.socialShare
    const post = network === FACEBOOK ? shareViaFacebook : shareViaTwitter
    post({ shareMessage, shareLink }, onShared)
  },
}
