import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Panel } from '../screen/index.ts'
import { closeKeyboard } from '../screen/fields.ts'
import { browser } from '../services/browser.ts'
import { contentHooks } from '../shell/contentActions.ts'
import { dispatch } from '../shell/dispatch.ts'
import { openTabScreen } from '../shell/tabScreen.ts'
import { tiers } from '../shell/tiers.ts'
import { alerts } from '../ui/alerts.ts'
import { sides } from './exchange.ts'
import { drawThread, MessageScreen } from './messageScreen.ts'
import { threads } from './threads.ts'
import type { LocalMessage, Side } from './types.ts'

/** The message centre, under the names by which content and patches reach it. They mean the screen in front. */
export const messageCentre = {
  /** The card of a tab on the bar; with `more`, a page over the current screen. */
  createMessageCentre(tab: Tab, _name: string, title: string, more: 0 | 1 = 0): Panel {
    if (more) return messageCentre.showMoreMessageCentre(tab, title)
    return openTabScreen(new MessageScreen(tab, title, `${tab.tab_id}messageCentre`), { isMainTab: true })
  },

  /** There is one such page: it takes the place of the one before. */
  showMoreMessageCentre(tab: Tab, title: string): Panel {
    return openTabScreen(new MessageScreen(tab, title, 'messageCentrePage'))
  },

  onSendMessage({ buttonClick = false, showLoadingMask = true } = {}): void {
    const screen = front()
    if (buttonClick) void screen?.send()
    else void screen?.update({ isQuiet: !showLoadingMask })
  },

  editMessageCentreHistory(): void {
    const screen = front()
    screen?.setEditing(!screen.isEditing)
  },

  adjustMessageArea(blurAfterAdjust = false): void {
    front()?.fitField()
    if (blurAfterAdjust) closeKeyboard()
  },

  showMessage(): void {
    front()?.draw()
  },

  messageCentre_scrollToBottom(): void {
    front()?.scrollToBottom()
  },

  showMessageAttachment(address: string): void {
    browser.openOutside(address)
  },

  other_message_type(): Side {
    return sides.other()
  },

  isMessageCentreVisible(): boolean {
    const panel = front()?.panel
    // What lies below another page can't be used.
    return Boolean(panel?.isVisible() && !panel.el.closest('[inert]'))
  },

  goMessageCentre(): void {
    if (!messageCentre.isMessageCentreVisible()) contentHooks.changetotab(false, 'messageCentre')
  },

  messageCentre_addMessage({ message, tab_id, showTab = false }: LocalMessage): false | undefined {
    const { message_body = '', message_alert = false } = message
    const tell = (callback?: () => void) => {
      if (message_alert) alerts.alert('Notification', message_body, callback)
    }
    const thread = tab_id || dispatch.findTab(state.json_TabInfo?.tabs, 'messageCentre')?.tab_id
    if (!thread) {
      console.warn('messageCentre_not_found')
      tell()
      return false
    }
    if (!message_body) {
      console.warn('message_body_is_empty')
      return false
    }
    threads.add(thread, {
      message_type: 'userMessage',
      message_attachment: 'null',
      ...message,
      message_body,
      message_alert,
      message_id: message.message_id || threads.nextLocalId(),
    })
    drawThread(thread)
    if (showTab && front()?.thread.id !== thread) tiers.showWidgetById(thread)
    tell(() => messageCentre.goMessageCentre())
    return undefined
  },
}

function front(): MessageScreen | undefined {
  return MessageScreen.open.at(-1)
}
