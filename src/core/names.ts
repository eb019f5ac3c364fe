import { appState, State } from './appState.ts'
import { AppStatusReactor, appStatusReactor } from './appStatus.ts'
import { dataStores } from './dataStores.ts'
import { device } from './device.ts'
import { helpers } from './helpers.ts'
import { InitTasks, initTasks } from './initTasks.ts'
import { json } from './json.ts'
import { link } from './link.ts'
import { Local, local } from './local.ts'
import { PlatformInfo, platformInfo } from './platformInfo.ts'
import { prices } from './prices.ts'
import { publish, publishModule } from './publish.ts'
import { QueryString, queryString } from './queryString.ts'
import { savedCopies } from './savedCopies.ts'
import {
  AppcodeCache,
  CrmIntegrationCache,
  crmIntegrationCache,
  TemporaryClientData,
} from './serverCaches.ts'
import { settings } from './settings.ts'
import { Communicator, simulatorCommunicator, simulatorWarning, Warning } from './simulator.ts'
import { state } from './state.ts'
import { Debounce, debounce } from './tools/debounce.ts'
import { hashParams } from './tools/hashParams.ts'
import { imageUrl } from './tools/imageUrl.ts'
import { objectTools } from './tools/object.ts'
import { resolveApi } from './tools/resolveApi.ts'
import { stringTools } from './tools/string.ts'
import { urlTools } from './tools/url.ts'
import { Version, version } from './version.ts'
import { WidgetMode, widgetMode } from './widgetMode.ts'

/** What patches, content and the native shell find of the core on the page. */
export function publishNames(): void {
  for (const record of [
    settings,
    state,
    device,
    json,
    savedCopies,
    prices,
    dataStores,
    resolveApi,
    helpers,
  ]) {
    publish(record)
  }

  publishModule('', {
    PlatformInfo,
    platformInfo,
    AppStatusReactor,
    appStatusReactor,
    simulatorCommunicator,
    simulatorWarning,
    QueryString,
    queryString,
    AppcodeCache,
    TemporaryClientData,
    CrmIntegrationCache,
    crmIntegrationCache,
    link,
  })
  publishModule('storage', { Local, local })
  publishModule('app', { InitTasks, initTasks, State, state: appState, Version, version })
  publishModule('simulator', { Communicator, Warning })
  publishModule('webapp', { WidgetMode, widgetMode })
  publishModule('tools', {
    object: objectTools,
    string: stringTools,
    hashParams,
    imageUrl,
    Debounce,
    debounce,
  })
  publishModule('tools.string', { url: urlTools })
}
