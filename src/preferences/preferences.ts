import { calls } from '../core/calls.ts'
import { appStatusReactor } from '../core/appStatus.ts'
import { state } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'
import { geolocation } from '../services/geolocation.ts'
import { appPermissions } from '../services/permissions.ts'
import { openTabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { PreferencesWidget } from './preferencesWidget.ts'
import { userPreferences } from './userPreferences.ts'

/** The settings screen, and what keeps the one that was opened last up to date. */
export const preferences = {
  PreferencesWidget,

  __preferences_widget: undefined as PreferencesWidget | undefined,

  createPreferencesWidgetTab(title: string, options: TabScreenOptions = {}): Panel {
    const widget = new preferences.PreferencesWidget(title, options)
    preferences.__preferences_widget = widget
    return openTabScreen(widget, options)
  },

  /** Called once, when the app stands. */
  __initUserPreferences(): void {
    appStatusReactor.on('state_updated_active', () => preferences.__checkAndUpdatePreferencesWidget())
  },

  /** The user may come back from the phone's own settings: takes over what was changed there. */
  __checkAndUpdatePreferencesWidget(): void {
    if (!preferences.__preferences_widget) return
    appPermissions.checkPermissions(({ success, hasPermission_location, hasPermission_push }) => {
      const isLocated = Boolean(success && hasPermission_location)
      userPreferences.setPreferences_location(isLocated)
      geolocation.setIsPositionFromGps(isLocated)
      if (success && hasPermission_push && !state.device_token) calls.initPushNotifications?.()
      if (success && !hasPermission_push) state.device_token = false
      preferences.__updatePreferencesWidget()
    })
  },

  __updatePreferencesWidget(): void {
    preferences.__preferences_widget?.update()
  },

  /** The phone has a new address for notifications. */
  __updatePreferencesWidget_push(): void {
    void preferences.__preferences_widget?._fetchNotificationPreferences('get')
  },

  __updatePreferencesWidget_location(): void {
    preferences.__preferences_widget?._fetchLocation()
  },
}
