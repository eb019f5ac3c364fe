import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import type { Panel } from '../screen/index.ts'
import type { TabScreenOptions } from '../shell/tabScreen.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { emailComposer } from './email.ts'
import { smsComposer } from './sms.ts'

/** E-mails, text messages and the phone's contacts. No tab opens them by itself: forms and patches do. */
export const feature: Feature = {
  publish() {
    publish(emailComposer)
    publish(smsComposer)
    publish(contacts)
  },
}

const contacts = {
  /** The page that sends a text message to contacts. Its code comes when it is called for. */
  async createContactsWidgetTab(title: string, options?: TabScreenOptions): Promise<Panel | undefined> {
    const screen = await fetchScreen(import('./contacts.ts'))
    return screen?.openContacts(title, options)
  },
}
