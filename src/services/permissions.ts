import { phone, type PermissionsResult } from '../bridge/phone.ts'
import { appStatusReactor } from '../core/appStatus.ts'
import { withPhone } from '../core/device.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { Observable } from '../screen/events.ts'

type Callback = (result: PermissionsResult) => void

/** What the phone lets the app do. Without a phone every answer is a failure. */
export class AppPermissions {
  /** Fires "appPermissions_updated" with each answer of the phone. */
  events = new Observable()

  /** Checks the permissions anew each time the app comes to the foreground. */
  init(): void {
    appStatusReactor.on('state_updated_active', () => this.checkPermissions())
  }

  canOpenSettings(): boolean {
    return platformInfo.isNative()
  }

  /** Opens the phone's settings page of the app. */
  openSettings(callback?: Callback): void {
    const plugin = this.plugin()
    if (plugin) plugin.openSettings((result) => callback?.(result))
    else callback?.({ success: false })
  }

  checkPermissions(callback?: Callback): void {
    withPhone(() => this.check(callback))
  }

  private check(callback?: Callback): void {
    const plugin = this.plugin()
    if (!plugin) {
      callback?.({ success: false })
      return
    }
    plugin.checkPermissions((result) => {
      result.success ??= 'hasPermission_push' in result
      this.events.fire('appPermissions_updated', result)
      callback?.(result)
    })
  }

  private plugin() {
    return platformInfo.isNative() ? phone()?.plugins.appPermissions : undefined
  }
}

export const appPermissions = new AppPermissions()
