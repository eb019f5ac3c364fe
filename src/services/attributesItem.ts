import { phone } from '../bridge/phone.ts'
import { deviceId } from '../core/device.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { QueueItem, type QueueItemOptions } from './queueItem.ts'
import { userSession } from './session.ts'

type Attributes = Record<string, unknown>

const STORED = 'analytics_attributes'

/** Reports what device the app runs on. Everything in it is worked out when it is sent, also after a restart. */
export class AttributesItem extends QueueItem {
  constructor(options: Partial<QueueItemOptions> = {}) {
    super({
      item_class: 'AttributesItem',
      url: `${settings.serviceURL}analytics/attributes.php`,
      shared_properties: ['appcode', 'user_id', 'device_uuid', 'attributes'],
      group: 'attributes',
      delay: 5000,
      ...options,
    })
  }

  override getData(): Record<string, unknown> {
    return {}
  }

  override getSharedData(): Record<string, unknown> {
    const attributes = this.getAttributes()
    // The attributes are noted before any answer: the queue retries a failed report, and the next start makes no second one.
    local.keep(STORED, JSON.stringify(attributes))
    return {
      appcode: settings.appcode,
      device_uuid: deviceId(),
      user_id: userSession.getUserId() ?? undefined,
      attributes,
    }
  }

  getAttributes(): Attributes {
    const device = phone()?.device
    const webApp = platformInfo.isWebappInstalled() ? 'webapp_installed' : 'webapp'
    const attributes: Attributes = {
      device_platform: platformInfo.getDeviceOS(),
      device_model: device?.model,
      device_version: device?.version,
      app_type: platformInfo.isNative() ? 'native' : webApp,
      app_version: state.app.version,
      user_agent: platformInfo.isNative() ? undefined : navigator.userAgent,
    }
    return Object.fromEntries(Object.entries(attributes).filter(([, value]) => value))
  }

  getExistingAttributes(): Attributes {
    return { ...(storedJson(STORED) as Attributes | null) }
  }

  hasChanged(): boolean {
    return this.getChanges(this.getExistingAttributes(), this.getAttributes()) !== false
  }

  getChanges(previous: Attributes, current: Attributes): Attributes | false {
    const changes = Object.entries(current).filter(([name, value]) => previous[name] !== value)
    return changes.length > 0 && Object.fromEntries(changes)
  }
}
