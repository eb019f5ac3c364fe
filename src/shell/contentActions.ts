import { link } from '../services/link.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { recordsIn } from '../core/isRecord.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { componentAt, componentById } from '../screen/component.ts'
import { SelectField } from '../screen/fields.ts'
import { browser } from '../services/browser.ts'
import { dialled, phoneCalls } from '../services/phoneCalls.ts'
import type { ShareOptions } from '../services/share.ts'
import { alerts } from '../ui/alerts.ts'
import { withCode } from '../ui/withCode.ts'
import { navigate } from './navigate.ts'

/** What content made in the builder asks the app to do. */
export interface ContentActionPayload extends ShareOptions {
  type?: string
  tab_id?: string | number
  tab_type?: string
  url?: string
  mode_external?: boolean
  phone?: string
  email?: string
  website?: string
  subject?: string
  location_id?: string | number
  location_name?: string
}

/** The actions that `do` may run. The record below has other members, too. */
const actions = [
  'open_tab',
  'web_overlay',
  'web_link',
  'social_share',
  'sms_share',
  'contact_us',
  'contact_sms',
  'contact_call',
  'contact_email',
  'openMenuWithLocation',
] as const

/** The actions that the owner's content may name, and `do`, which runs the one that a record names. */
export const contentActions = {
  do(payload: ContentActionPayload): void {
    if (!payload || typeof payload !== 'object') return
    const action = actions.find((name) => name === payload.type)
    if (action) contentActions[action](payload)
    else alerts.alertSorry('This action is not available. Please check for app updates.')
  },

  open_tab({ tab_id, tab_type }: ContentActionPayload): void {
    if (tab_id) navigate.changeToTab(tab_id)
    else if (tab_type) navigate.changeToTabType(tab_type)
  },

  web_overlay({ url, mode_external }: ContentActionPayload): void {
    if (!url) return
    const mode = platformInfo.isNative() && !mode_external ? '_overlay' : '_external'
    browser.open({ mode, url })
  },

  web_link(payload: ContentActionPayload): void {
    payload.mode_external = true
    contentActions.web_overlay(payload)
  },

  social_share(payload: ContentActionPayload): void {
    calls.socialShare?.(payload)
  },

  sms_share(payload: ContentActionPayload): void {
    calls.shareViaSMS?.(payload)
  },

  contact_us({ phone, email, website }: ContentActionPayload): void {
    calls.launchContactPopup?.(phone, email, website)
  },

  contact_sms({ phone = '' }: ContentActionPayload): void {
    phoneCalls.sms(dialled(phone))
  },

  contact_call({ phone = '' }: ContentActionPayload): void {
    phoneCalls.dial(dialled(phone))
  },

  contact_email({ email, subject }: ContentActionPayload): void {
    link.mailto({ email, subject })
  },

  openMenuWithLocation({ location_id, location_name }: ContentActionPayload): void {
    if (location_id == null && location_name == null) return
    const isWanted = (id: unknown, name: unknown) =>
      String(id) === String(location_id) ||
      (location_name != null && String(name).trim() === location_name.trim())
    withCode('menu', () => {
      // Each location may have a menu tab of its own.
      const menu = state.json_Tab_buf?.tabs.find(
        ({ name, locations }) =>
          name === 'menu' && recordsIn(locations).some((one) => isWanted(one.location_id, one.location_name)),
      )
      if (menu) navigate.changeToTab(menu.tab_id)
      else navigate.changeToTabType('menu')
      chooseLocation(isWanted)
    })
  },
}

/** Chooses a location in the menu on show, which has just opened. */
function chooseLocation(isWanted: (id: unknown, name: unknown) => boolean): void {
  // Each menu tab has such a field. That of a menu behind its lock screen is not on show yet.
  const fields = [...document.querySelectorAll('#menu_location_select')].map((element) =>
    componentAt(element),
  )
  const field = fields.findLast((one) => one?.isVisible()) ?? componentById('menu_location_select')
  if (!(field instanceof SelectField)) return
  const value = field.options.findLast((option) => isWanted(option.value, option.text))?.value
  if (!value || String(value) === local.getItem('takeaway_locationID')) return
  field.setValue(value)
  field.fire('change', field, value)
}

/** What links in the owner's content, and old widgets, call by name. */
export const contentHooks = {
  changetotab(tabId?: string | number | false | null, type?: string): void {
    navigate.changeToTab(tabId, type)
  },

  isInTabArr(tabs: Tab[], tabId?: string | number | false | null, type?: string): string | false {
    return navigate.isInTabArr(tabs, tabId, type)
  },

  selectTab(tab: string | number): void {
    navigate.selectTab(tab)
  },

  changeToTabType(type: string): void {
    if (String(type).toLowerCase() === 'about') calls.onAbout?.()
    else navigate.changeToTabType(type)
  },

  closeBrowser(): void {
    browser.close()
  },

  showHideContent(className: string): void {
    navigate.showHideContent(className)
  },

  openChildBrowser(url: string, onLocationChange?: (url: string) => void, onClose?: () => void): void {
    browser.open({
      url,
      mode: '_external',
      open_animation: 'none',
      showLocationBar: true,
      onLocationChange,
      onClose,
    })
  },
}
