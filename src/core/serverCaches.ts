import { whileBlocked } from './blocked.ts'
import { initTasks } from './initTasks.ts'
import { readJson } from './json.ts'
import { local } from './local.ts'
import { platformInfo } from './platformInfo.ts'
import { registry } from './registry.ts'
import { jsonOf, patience, request } from './request.ts'
import { ownAppcode, settings } from './settings.ts'

const shakeThreshold = 10

/** The app that the builder's set-up wizard has left for this device to preview. Reading it empties the cache. */
export const AppcodeCache = {
  /** Calls `success` when there is an appcode; every failure leaves things as they are. */
  async query({ success }: { success?: (appcode: string) => void } = {}): Promise<void> {
    const address = `${settings.serviceURL2}cms/ajax/preview/getAppcodeCache.php`
    const reply = jsonOf(await request(address, { fresh: true, timeout: patience })) as
      { appcode?: unknown } | null | undefined
    const appcode = reply?.appcode
    if (typeof appcode === 'string' && appcode && appcode !== 'NO_APPCODE') success?.(appcode)
  },

  async clear(): Promise<void> {
    await AppcodeCache.query()
  },

  /** Lets the preview build start with the cached app. Called before the app definition is asked for. */
  async preload(): Promise<void> {
    if (local.getItem('prechanger_appcode')) watchForExit()
    if (!settings.IS_PREVIEW_APP || platformInfo.isSimulator()) return
    await whileBlocked(
      AppcodeCache.query({
        success: (appcode) => {
          local.keep('prechanger_appcode', ownAppcode)
          settings.appcode = appcode
          // From here on the local store is that of the previewed app.
          local.keep('last_appcode', 'changer')
          local.keep('changer_cachedLogin', 'false')
          local.keep('appnew', appcode)
          local.keep('previewApp_loginType', 'Preview')
          setTimeout(watchForExit, 1000)
        },
      }),
    )
  },

  /** Looks for an app that the wizard has left while this one was in the background. */
  async onAppActive(_event: unknown, data: { appState: { previous?: string } }): Promise<void> {
    // At the launch `preload` has looked already.
    if (!settings.IS_PREVIEW_APP || data.appState.previous === 'launched') return
    await AppcodeCache.query({
      success: (appcode) => {
        const deviceid = local.getItem('deviceToken')
        registry.whenThere('openOtherApp', ownAppcode, { username: appcode, password: '', appcode, deviceid })
      },
    })
  },
}

/** Starts the gestures that leave a preview, once the app stands. */
function watchForExit(): void {
  initTasks.runAfter({ ref: 'watchForShake', fn: () => registry.whenThere('watchForShake', shakeThreshold) })
}

/** What the builder's service holds for a short time for this client. */
export const TemporaryClientData = {
  /** The held text or record, or false. */
  async fetch({ prefix = '', suffix = '' }: { prefix?: string; suffix?: string } = {}): Promise<unknown> {
    const address = `${settings.serviceURL}temporaryClientData/fetchData.php`
    const reply = jsonOf(await request(address, { form: { prefix, suffix } })) as { success?: unknown } | null
    return reply?.success || false
  },
}

/** Values with which the CRM sign-in form starts. Requested while the page loads; only who reads them waits. */
export class CrmIntegrationCache {
  data: unknown = false
  private loading: Promise<void> | undefined

  load(): Promise<void> {
    this.loading ??= TemporaryClientData.fetch({ prefix: 'tempClientData', suffix: 'crmIntegration' }).then(
      (data) => {
        this.data = data
      },
    )
    return this.loading
  }

  /** A record with `linkData`, or false. */
  async getData(): Promise<unknown> {
    await this.load()
    return typeof this.data === 'string' ? (readJson(this.data) ?? false) : this.data
  }
}

export const crmIntegrationCache = new CrmIntegrationCache()
