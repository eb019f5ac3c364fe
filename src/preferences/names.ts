import { publish } from '../core/publish.ts'
import { addOlderNames, moveMethods } from '../core/publishedMethods.ts'
import { preferences } from './preferences.ts'
import { PreferencesWidget } from './preferencesWidget.ts'

/** What patches find of the settings screen on the page. */
export function publishNames(): void {
  publish(preferences, [], {
    __preferences_widget: 'opened',
    createPreferencesWidgetTab: 'open',
    __initUserPreferences: 'start',
    __checkAndUpdatePreferencesWidget: 'askPhone',
    __updatePreferencesWidget: 'update',
    __updatePreferencesWidget_location: 'updateLocation',
    __updatePreferencesWidget_push: 'updateNotifications',
  })
  moveMethods(PreferencesWidget, {
    _fetchNotificationPreferences: 'askServer',
    _setUserPreferences: 'takeAnswer',
    _fetchLocation: 'locate',
    _updateUI: 'showChoices',
    _render: 'arrange',
    _loadingMask: 'cover',
  })
  addOlderNames(PreferencesWidget, {
    _notificationOptOut: 'optOut',
    _locationServicesEnabled: 'isLocationOn',
    _updating: 'loading',
  })
}
