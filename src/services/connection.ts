import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { jsonOf, request } from '../core/request.ts'
import { state } from '../core/state.ts'
import { messageBox, type MessageBox } from '../screen/messageBox.ts'
import { alerts } from '../ui/alerts.ts'

const reconnectInterval = 2000
/** Time in ms after which the pauses grow: the services may be in trouble, and every open app asks. */
const eagerTime = 60_000
const longestPause = 300_000
const patience = 8000

/** The box about the connection that came last. */
let box: MessageBox | null | undefined
/** The one that says that the connection is back. */
let found: typeof box

/** A new box about the connection takes the place of the one before: a pile of them says no more. */
export function replaceConnectionBox(next: typeof box): void {
  box?.destroy()
  box = next
}

export function isReloadOffered(): boolean {
  return found?.isVisible() ?? false
}

/** Tells the user that the app's data can't be had, and waits for the connection. */
export const connection = {
  /**
   * Reports that the data connection is missing. An address is asked until it answers, but only after the first such
   * error of a page's life.
   */
  handle_load_error(alert?: boolean, url?: string): void {
    if (alert === undefined && url === undefined) {
      replaceConnectionBox(
        messageBox.confirm('Load Error', 'Please make sure you have a data connection.', reloadOnYes),
      )
      return
    }
    if (!url || state.load_error_timer !== false) return
    if (alert) {
      const title = 'Internet Connection Required'
      replaceConnectionBox(alerts.alert(title, 'Please make sure you have a data connection.')?.messageBox)
    }
    const begin = Date.now()
    const askLater = (pause: number) => {
      const ask = async () => {
        if (await isBack(url)) offerReload()
        else askLater(Date.now() - begin < eagerTime ? pause : Math.min(pause * 1.5, longestPause))
      }
      state.load_error_timer = window.setTimeout(() => void ask(), pause)
    }
    askLater(reconnectInterval)
  },
}

/** Whether the services answer again. A web page, of a server in trouble or a hotel, is no answer. */
async function isBack(url: string): Promise<boolean> {
  console.log(url)
  const reply = await request(url, { fresh: true, timeout: patience })
  if (reply.ended !== 'answer') console.log(reply.ended === 'error' ? reply.status : reply.ended)
  return isRecord(jsonOf(reply))
}

/** The number of the timer stays in `state`: it says that this has been done. */
function offerReload(): void {
  // In a preview, the box of a start that has given up is also the way back to the player's own app.
  const hasGivenUp = state.app_firstLoad && state.app_loading_timout <= 0
  if (hasGivenUp && local.getItem('last_appcode') === 'changer') return
  found = messageBox.show({
    cls: 'cart_select_order_type',
    width: 300,
    title: 'Alert',
    message: 'Internet connection found, switch to online mode?',
    buttons: [
      { text: 'Yes', itemId: 'yes', ui: 'confirm' },
      // Before the app stands there is nothing to go on with.
      ...(state.app_firstLoad ? [] : [{ text: 'No', itemId: 'no', ui: 'confirm' as const }]),
    ],
    callback: reloadOnYes,
  })
  replaceConnectionBox(found)
}

function reloadOnYes(answer: string): void {
  if (answer === 'yes') location.reload()
}
