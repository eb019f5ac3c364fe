import { local } from '../core/local.ts'
import { registry } from '../core/registry.ts'
import { request } from '../core/request.ts'
import { state } from '../core/state.ts'
import { messageBox } from '../screen/messageBox.ts'
import { alerts } from '../ui/alerts.ts'
import { localiseText } from '../ui/localiseText.ts'
import { init } from './init.ts'

const checkInterval = 1000
const reconnectInterval = 2000

/** The wait for what the first screens need, and what happens when it can't be had. */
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

  /**
   * The data connection is missing. With an address, it is asked until it answers; only the first such error of a page's
   * life does that.
   */
  handle_load_error(alert?: boolean, url?: string): void {
    if (alert === undefined && url === undefined) {
      messageBox.confirm('Load Error', 'Please make sure you have a data connection.', (answer) => {
        if (answer === 'yes') location.reload()
      })
      return
    }
    if (!url || state.load_error_timer !== false) return
    if (alert) alerts.alert('Internet Connection Required', 'Please make sure you have a data connection.')
    state.load_error_timer = window.setInterval(() => void tryAgain(url), reconnectInterval)
  },
}

let isReconnected = false

async function tryAgain(url: string): Promise<void> {
  console.log(url)
  const reply = await request(url, { fresh: true })
  if (reply.ended !== 'answer') {
    console.log(reply.ended === 'error' ? reply.status : reply.ended)
    return
  }
  if (isReconnected) return
  isReconnected = true
  // The timer's number stays: it says that this has been done.
  clearInterval(state.load_error_timer as number)
  messageBox.show({
    cls: 'cart_select_order_type',
    width: 300,
    title: 'Alert',
    message: 'Internet connection found, switch to online mode?',
    buttons: [
      { text: 'Yes', itemId: 'yes', ui: 'confirm' },
      { text: 'No', itemId: 'no', ui: 'confirm' },
    ],
    callback: (answer) => {
      if (answer === 'yes') location.reload()
    },
  })
}

/** The first thing that is missing, as the console line says it. */
function firstMissing(): string | undefined {
  if (!state.json_AboutInfo || !state.json_AppearanceInfo) return 'loading about/appearance'
  if (!state.json_TabInfo?.tabs) return 'loading tabs 1'
  if (state.json_TabInfo.tabs.length === 0) return 'loading tabs 2'
  for (const feature of registry.features()) {
    const missing = feature.missing?.()
    if (missing !== undefined) return missing
  }
  return localiseText.isReady() ? undefined : 'loading LocaliseText'
}

function offerRetry(): void {
  const isPreviewed = () => local.getItem('last_appcode') === 'changer'
  messageBox.show({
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
}
