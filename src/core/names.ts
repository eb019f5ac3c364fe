import { appState, State } from './appState.ts'
import { appPreview } from './appPreview.ts'
import { AppStatusReactor, appStatusReactor } from './appStatus.ts'
import { device } from './device.ts'
import { InitTasks, initTasks } from './initTasks.ts'
import { json } from './json.ts'
import { Local, local } from './local.ts'
import { olderVariables } from './olderVariables.ts'
import { PlatformInfo, platformInfo } from './platformInfo.ts'
import { prices } from './prices.ts'
import { publish, publishModule } from './publish.ts'
import { addOlderNames, moveMethods } from './publishedMethods.ts'
import { savedCopies } from './savedCopies.ts'
import {
  AppcodeCache,
  CrmIntegrationCache,
  crmIntegrationCache,
  TemporaryClientData,
} from './serverCaches.ts'
import { settings } from './settings.ts'
import { state } from './state.ts'
import { stringTools } from './tools/string.ts'
import { Version, version } from './version.ts'
import { WidgetMode, widgetMode } from './widgetMode.ts'

/** What patches, content and the native shell find of the core on the page; `lateNames.ts` adds some tools. */
export function publishNames(): void {
  for (const record of [settings, olderVariables, device, json, savedCopies, prices]) {
    publish(record)
  }
  publish(state, [], {
    __introAuthVisible: 'hasIntroLogin',
    __introAuthObject: 'introLogin',
    __bridge_tabSelected: 'openedTab',
    __first_offer: 'firstOffer',
    __offer: 'appliedOffer',
    __cart_returnToCartAfterLogin: 'returnToCartUntil',
  })
  moveMethods(Local, { _storageKey: 'storageKey' })
  moveMethods(PlatformInfo, { _userAgentContains: 'userAgentContains' })
  addOlderNames(PlatformInfo, {
    _nativeOs: 'nativeOs',
    _debug_deviceOs: 'debugDeviceOs',
    _debug_nativeOs: 'debugNativeOs',
    _debug_browser: 'debugBrowser',
    _debug_webappInstalled: 'debugWebappInstalled',
  })

  publishModule('', {
    PlatformInfo,
    platformInfo,
    AppStatusReactor,
    appStatusReactor,
    AppcodeCache,
    TemporaryClientData,
    CrmIntegrationCache,
    crmIntegrationCache,
  })
  publishModule('storage', { Local, local })
  publishModule('app', { InitTasks, initTasks, State, state: appState, Version, version })
  publishModule('app', appPreview)
  publishModule('webapp', { WidgetMode, widgetMode })
  publishModule('tools', { string: stringTools })
}
