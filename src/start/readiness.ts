import { local } from '../core/local.ts'
import { registry } from '../core/registry.ts'
import { state } from '../core/state.ts'
import { messageBox } from '../screen/messageBox.ts'
import { replaceConnectionBox } from '../services/connection.ts'
import { localiseText } from '../ui/localiseText.ts'
import { init } from './init.ts'

const checkInterval = 1000

/** The wait for what the first screens need. */
export const readiness = {
  /** Starts the app when everything is there, else looks again in a second. */
  wait_loading_data(): void {
    const missing = firstMissing()
    if (missing === undefined) {
      init.init()
      return
    }
    console.log(missing)
    readiness.wait_loading_reload()
  },

  wait_loading_reload(): void {
    state.app_loading_timout -= 1
    if (state.app_loading_timout > 0) setTimeout(() => readiness.wait_loading_data(), checkInterval)
    else offerRetry()
  },
}

/** The first thing that is missing, as the console line says it. */
function firstMissing(): string | undefined {
  if (!state.json_AboutInfo || !state.json_AppearanceInfo) return 'loading about/appearance'
  if (!state.json_TabInfo?.tabs) return 'loading tabs 1'
  if (state.json_TabInfo.tabs.length === 0) return 'loading tabs 2'
  for (const feature of registry.features()) {
    const missing = registry.ask(() => feature.missing?.())
    if (missing !== undefined) return missing
  }
  return localiseText.isReady() ? undefined : 'loading LocaliseText'
}

function offerRetry(): void {
  const isPreviewed = () => local.getItem('last_appcode') === 'changer'
  const box = messageBox.show({
    width: 300,
    title: 'Connection Error',
    message: 'The required data could not be downloaded. Please try again later.',
    buttons: [
      ...(isPreviewed() ? [{ text: 'Cancel', itemId: 'cancel', ui: 'confirm' as const }] : []),
      { text: 'Retry', itemId: 'retry', ui: 'confirm' },
    ],
    callback: (answer) => {
      // Back to the preview player's own app.
      if (answer === 'cancel' && isPreviewed()) local.clear()
      location.reload()
    },
  })
  replaceConnectionBox(box)
}
