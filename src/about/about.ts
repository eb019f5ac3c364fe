import { leave } from '../core/leave.ts'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import { ActionSheet, type SheetButton } from '../screen/actionSheet.ts'
import type { Panel } from '../screen/index.ts'
import { dialled, phoneCalls } from '../services/phoneCalls.ts'
import { share, type ShareOptions } from '../services/share.ts'
import { contentHooks } from '../shell/contentActions.ts'
import { dispatch } from '../shell/dispatch.ts'
import { navigate } from '../shell/navigate.ts'
import { openTabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { localiseText } from '../ui/localiseText.ts'
import { localTime } from '../ui/localTime.ts'
import { withCode } from '../ui/withCode.ts'
import { AboutWidget } from './aboutWidget.ts'
import { business } from './business.ts'

const text = localiseText.from('tab-home-contactus|button', { case: 'title' })

type Detail = string | false | null

/** The business card, and the ways to it and to the business. */
export const about = {
  AboutWidget,

  /** What the page shares; the page built last has the say. */
  optShare: {} as ShareOptions,

  createAboutWidgetTab(title: string, options: TabScreenOptions = {}): Panel {
    return openTabScreen(new about.AboutWidget(title, options), options)
  },

  aboutShare(): void {
    share.socialShare(about.optShare)
  },

  onAbout(): void {
    navigate.changeToTabType('about')
  },

  onPreferences(): void {
    // Under a name of its own, the app's tab is still the one that may be locked.
    const tab = dispatch.findTab(state.json_TabInfo?.tabs, 'preferences')
    withCode('preferences', () =>
      calls.createPreferences?.('Preferences', { isMainTab: false, ...(tab && { tab }) }),
    )
  },

  /** The hours of a day as HTML; 0 is Monday. */
  getOpeningHours(day: number): string {
    // A service may write a week or a day with a gap as a record, and what is empty as null.
    const details = state.json_AboutInfo?.opening_times_details as Record<number, unknown> | null | undefined
    const hours = details?.[day]
    const times = typeof hours === 'object' ? Object.values(hours ?? {}).filter(Boolean) : []
    if (times.length === 0) return 'Closed'
    const written = times.map((time) => localTime.getTime(String(time), 'LT'))
    const periods: string[] = []
    for (let at = 0; at < written.length; at += 2) periods.push(written.slice(at, at + 2).join(' - '))
    return periods
      .map(
        (period, at) =>
          `<span class="openingTimes">${period}${at < periods.length - 1 ? ',&nbsp;' : ''}</span>`,
      )
      .join('')
  },

  /** Ways to reach the business; what is missing comes from the about document, and false leaves an entry out. */
  launchContactPopup(phone?: Detail, email?: Detail, website?: Detail): ActionSheet | undefined {
    const info = business()
    const or = (given: Detail | undefined, own: string) => (given === false ? '' : given || own)
    const [number, address, url] = [
      or(phone, info.phone_number),
      or(email, info.about_email),
      or(website, info.website),
    ]
    const buttons: SheetButton[] = []
    if (number) buttons.push({ text: text('call now'), handler: () => phoneCalls.dial(dialled(number)) })
    if (address) {
      const mail = `mailto:${address}?subject=Message From App&body=`
      buttons.push({ text: text('email us'), handler: () => leave.go(mail) })
    }
    if (url) buttons.push({ text: text('website'), handler: () => contentHooks.openChildBrowser(url) })
    if (buttons.length === 0) {
      navigate.changeToTabType('about')
      return undefined
    }
    return new ActionSheet({ buttons: [...buttons, { text: text('cancel') }] }).show()
  },
}
