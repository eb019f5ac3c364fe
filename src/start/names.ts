import { calls } from '../core/calls.ts'
import { publish, publishModule } from '../core/publish.ts'
import { downloads } from './downloads.ts'
import { init } from './init.ts'
import { Patch, patch, patchScope } from './patches.ts'
import { pendingActions } from './pendingActions.ts'
import { prefetch } from './prefetch.ts'
import { readiness } from './readiness.ts'
import { setup } from './setup.ts'
import { tabList } from './tabList.ts'
import { updates } from './updateManager.ts'

/** What patches, content and the native shell find of the start on the page. */
export function publishNames(): void {
  for (const record of [setup, downloads, prefetch, init, pendingActions, updates, patchScope]) {
    publish(record)
  }
  publish(readiness, ['begin'])
  publish(tabList, [], {
    refineTabInfo: 'arrange',
    GetChildTiers: 'childrenOf',
    _canFindTabLock: 'hasLock',
    _canFindTabType: 'findType',
    _data_refineTabInfo_addPreferencesTab: 'addPreferences',
  })
  publishModule('app', { Patch, patch })
  calls.getJsonTabInfo = (forceLocalJSON, callback) => downloads.getJsonTabInfo(forceLocalJSON, callback)
}
