import { leave } from '../core/leave.ts'
import { publish, publishModule } from '../core/publish.ts'
import { moveMembers, moveMethods } from '../core/publishedMethods.ts'
import { adverts } from './adverts.ts'
import { loginAjax } from './ajax.ts'
import { Analytics, AnalyticsQueue } from './analytics.ts'
import { browser } from './browser.ts'
import { connection } from './connection.ts'
import { geolocation } from './geolocation.ts'
import { helpers } from './helpers.ts'
import { link } from './link.ts'
import { AppPermissions, appPermissions } from './permissions.ts'
import { phoneCalls } from './phoneCalls.ts'
import { position } from './position.ts'
import { queue, requestQueue } from './queue.ts'
import { UserSession, userSession } from './session.ts'
import { Communicator, simulatorCommunicator, simulatorWarning, Warning } from './simulator.ts'
import { userApi } from './user.ts'
import { UserPreferences, userPreferences } from './userPreferences.ts'
import { userProfile } from './userProfile.ts'

/** What patches, content and the native shell find of the services on the page. */
export function publishNames(): void {
  for (const record of [queue, connection]) publish(record)
  publish(position, ['follow'])
  publish(helpers, [], {
    YMDtoDMY: 'dayFirst',
    DMYtoYMD: 'yearFirst',
    _refineTitleString: 'titleAsId',
    str_truncate: 'lettersAndDigits',
  })
  publish(userProfile, ['fetchDetails', 'isKnown'], {
    __account_userDetailsWidget_fetchAccountDetails: 'refresh',
    __account_userDetailsWidget_applyAccountDetails: 'takeOver',
    __account_userDetailsWidget_storeUserDetails: 'keep',
    moveOldAccountDetailsToNew: 'moveOlderKeys',
    loadLocalStorageUserProperty: 'textOf',
    generateUserDetailsFormBaseObject: 'formValues',
    accountPageUserLogout: 'forget',
  })

  publishModule('', { Analytics, leave, link, simulatorCommunicator, simulatorWarning })
  publishModule('', { UserPreferences, userPreferences })
  moveMethods(UserPreferences, {
    hasDevicePermission_push: 'mayNotify',
    hasDevicePermission_location: 'mayLocate',
    hasUserPreference_push: 'wantsNotifications',
    hasUserPreference_location: 'wantsLocation',
    setPreferences_location: 'setLocation',
  })
  publishModule('simulator', { Communicator, Warning })
  publishModule('analytics', { Queue: AnalyticsQueue })
  publishModule('ajax', requestQueue)
  publishModule('login', loginAjax)
  publishModule('login', { UserSession, userSession })
  moveMethods(UserSession, { _applySession: 'change', _migrateLegacyLogin: 'takeOlderLogin' })
  publishModule('api', { user: userApi })
  moveMembers(adverts, adverts, { _current: 'current' })
  moveMembers(geolocation, geolocation, { _isPositionFromGps: 'isFromGps' })
  publishModule('native', {
    adverts,
    browser,
    geolocation,
    appPermissions,
    AppPermissions,
    phone: phoneCalls,
  })
}
