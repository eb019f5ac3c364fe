import { local } from '../core/local.ts'
import { version as versions } from '../core/version.ts'

/** Tells a start after an update of the player from a first installation and from an ordinary start. */
export class UpdateManager {
  version: string
  /** The version that ran before the update. */
  previousVersion: string | 0 = 0
  requiresUpdate = false

  constructor(version: string) {
    this.version = version
    const stored = local.getItem('version')
    // Reading the list as a saved copy would mark this start as offline.
    const hasRun = local.getItem('tabs') !== null
    if (hasRun && (!stored || versions.toNumber(stored) < versions.toNumber(version))) {
      console.log(`App has been updated from version ${stored} to version ${version}`)
      this.requiresUpdate = true
      this.previousVersion = stored || 0
    } else if (!hasRun && !stored) {
      console.log('App has not been installed before')
    } else {
      console.log('App version is up to date')
      return
    }
    local.keep('version', version)
  }

  /** The place for changes of stored data, by `previousVersion`. No version has needed one yet. */
  applyUpdates(): void {}
}

export const updates = { UpdateManager }
