import { calls } from '../core/calls.ts'
import { within } from '../core/countdown.ts'
import { isRecord } from '../core/isRecord.ts'
import { patience } from '../core/request.ts'
import { navigate } from '../shell/navigate.ts'
import { whileMasked } from '../ui/whileMasked.ts'

type Id = string | number | null

/** What a notification says, and what it does once the user has read it. */
export interface NotificationDetails {
  notification_message?: string
  /** Names a push message to the builder's service. */
  push_action_id?: Id
  /** Names the notification of a place. */
  notification_region_id?: Id
  /** The parameters of each action, by its name; they run in this order. */
  actions?: Record<string, unknown> | null
}

/** The app's part of what a notification carries. */
export interface NotificationPayload {
  velm?: { notification_details?: NotificationDetails }
}

/** Undefined for a payload that is not from the builder. */
export function detailsOf(payload: unknown): NotificationDetails | undefined {
  const velm = isRecord(payload) ? payload.velm : undefined
  const details = isRecord(velm) ? velm.notification_details : undefined
  return isRecord(details) ? details : undefined
}

/** Runs the actions of notifications. */
export class PushNotificationActionHandler {
  /** Whether the actions lead anywhere. */
  validPayload(details: NotificationDetails): boolean {
    const { openTab, displayHtml } = details.actions ?? {}
    return (
      (isRecord(openTab) && Number(openTab.tab_id) > 0) ||
      (isRecord(displayHtml) && displayHtml.content !== '')
    )
  }

  execute(details: NotificationDetails | undefined): void {
    this.doActions(details?.actions)
  }

  doActions(actions: unknown): void {
    if (!isRecord(actions)) return
    for (const [name, parameters] of Object.entries(actions)) this.doAction(name, parameters)
  }

  /** Unknown actions do nothing: newer players may know them. */
  doAction(name: string, parameters: unknown): void {
    const { tab_id, content } = isRecord(parameters) ? parameters : {}
    if (name === 'openTab' && tab_id) void openTab(tab_id as string | number)
    if (name === 'displayHtml') this.displayHtml(content)
  }

  /** For patches: the player itself has no place to show it. */
  displayHtml(_content: unknown): void {}
}

export const pushNotificationActionHandler = new PushNotificationActionHandler()

/** Phones keep an app open for days: the business may have added the tab since. */
async function openTab(tabId: string | number): Promise<void> {
  if (navigate.changeToTab(tabId) !== false) return
  const renewed = new Promise<void>((done) => calls.getJsonTabInfo?.(false, done))
  // Nobody must begin something else that the tab would close.
  await whileMasked(within(patience, renewed, () => {}))
  navigate.changeToTab(tabId)
}
