import { arrivals } from '../core/arrivals.ts'
import { local } from '../core/local.ts'
import { registry } from '../core/registry.ts'
import { startLimit } from '../core/startLimit.ts'
import { state } from '../core/state.ts'
import { wait } from '../core/wait.ts'
import { messageBox } from '../screen/messageBox.ts'
import { isReloadOffered, replaceConnectionBox } from '../services/connection.ts'
import { localiseText } from '../ui/localiseText.ts'
import { reportLoadError } from './downloads.ts'
import { init } from './init.ts'

/** Until the first look and between the others, in ms, unless everything is there before. */
const firstCheck = 500
const checkInterval = 1000
const checks = 15

/**
 * The wait for what the first screens need. Only the app's definition is worth a closed app: without the rest it starts when
 * the wait has been long enough.
 */
export const readiness = {
  /**
   * Looks as soon as everything is there. What the phone has kept needs a moment, also when silent answers have used up the
   * time of the start: without its menu the cart would stay empty.
   */
  begin(): void {
    void untilNextLook(firstCheck).then(() => readiness.wait_loading_data())
  },

  /** Starts the app when everything is there, else looks again when it is, and every second. */
  wait_loading_data(): void {
    const missing = missingDefinition() ?? missingData()
    if (missing === undefined || (startLimit.left() === 0 && !missingDefinition())) {
      init.init()
      return
    }
    console.log(missing)
    readiness.wait_loading_reload()
  },

  wait_loading_reload(): void {
    state.app_loading_timout -= 1
    if (state.app_loading_timout > 0)
      void untilNextLook(checkInterval).then(() => readiness.wait_loading_data())
    else if (missingDefinition()) offerRetry()
    else init.init()
  },
}

/** Resolves when nothing is missing any more, and after `longest` ms at the latest. */
async function untilNextLook(longest: number): Promise<void> {
  let isOver = false
  const end = wait(longest).then(() => (isOver = true))
  while (!isOver && (missingDefinition() ?? missingData()) !== undefined) {
    await Promise.race([end, arrivals.next()])
  }
}

/**
 * Ends a start that has nothing to show: the address is asked until it answers, and after a while the user may try again by
 * hand.
 */
export function endStart(url: string): void {
  reportLoadError(url)
  setTimeout(() => {
    state.app_loading_timout = 0
    offerRetry()
  }, checks * checkInterval)
}

/** The first thing that is missing, as the console line says it. */
function missingDefinition(): string | undefined {
  if (!state.json_AboutInfo || !state.json_AppearanceInfo) return 'loading about/appearance'
  if (!state.json_TabInfo?.tabs) return 'loading tabs 1'
  if (state.json_TabInfo.tabs.length === 0) return 'loading tabs 2'
  return undefined
}

function missingData(): string | undefined {
  return registry.missing() ?? (localiseText.isReady() ? undefined : 'loading LocaliseText')
}

function offerRetry(): void {
  const isPreviewed = () => local.getItem('last_appcode') === 'changer'
  // The connection is back, and its box does the same. It has no way out of a preview.
  if (isReloadOffered() && !isPreviewed()) return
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
