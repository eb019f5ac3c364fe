import { calls } from '../core/calls.ts'
import { appStatusReactor } from '../core/appStatus.ts'
import { state } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'
import { geolocation } from '../services/geolocation.ts'
import { appPermissions } from '../services/permissions.ts'
import { userPreferences } from '../services/userPreferences.ts'
import { openTabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { PreferencesWidget } from './preferencesWidget.ts'

/** The settings screen, and what keeps the one that was opened last up to date. */
export const preferences = {
  PreferencesWidget,

  opened: undefined as PreferencesWidget | undefined,

  open(title: string, options: TabScreenOptions = {}): Panel {
    const widget = new preferences.PreferencesWidget(title, options)
    preferences.opened = widget
    // Settings on the bar stay while others open by the gear.
    widget.onShow = () => {
      const { opened } = preferences
      preferences.opened = widget
      if (opened && opened !== widget) widget.goOnFrom(opened)
    }
    return openTabScreen(widget, options)
  },

  /** Called once, when the app stands. */
  start(): void {
    appStatusReactor.on('state_updated_active', () => preferences.askPhone())
  },

  /** The user may come back from the phone's own settings: takes over what was changed there. */
  askPhone(): void {
    if (!preferences.opened) return
    appPermissions.checkPermissions(({ success, hasPermission_location, hasPermission_push }) => {
      const isLocated = Boolean(success && hasPermission_location)
      userPreferences.setLocation(isLocated)
      geolocation.setIsPositionFromGps(isLocated)
      if (success && hasPermission_push && !state.device_token) calls.initPushNotifications?.()
      if (success && !hasPermission_push) state.device_token = false
      preferences.update()
    })
  },

  update(): void {
    preferences.opened?.update()
  },

  /** The phone has a new address for notifications. */
  updateNotifications(): void {
    void preferences.opened?.askServer('get')
  },

  updateLocation(): void {
    preferences.opened?.locate()
  },
}
