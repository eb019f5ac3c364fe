import type { Component } from '../../screen/component.ts'

/** What the player's shared code knows of messages and the owner's tools: variables, with their values before the start. */
export const messagesState = {
  messageCentre_is_in_app: false,
  app_change_panel: undefined as unknown,
  global_messageCentreEditBtn: false as unknown,
}

/** What `messages/` does for code that can't import it. */
export interface MessagesCalls {
  /** Puts a message into the app's message centre, and opens that when `showTab` is set. */
  messageCentre_addMessage(options: {
    message: { message_body: string; message_type?: string }
    showTab?: boolean
  }): void
  editMessageCentreHistory(button: Component): void
  /** Leaves an app opened in the preview player. */
  exitAppPreview(): void
  /** Starts the gestures that leave an app opened in the preview player. */
  watchForShake(threshold: number): void
  openOtherApp(
    appcode: string,
    login: { username: string; password: string; appcode: string; deviceid: string | null },
  ): void
}
