export interface MessageCentreMessage {
  /** Messages that the app itself has put there have negative ones. */
  message_id: string | number
  /** Text that may hold markup. */
  message_body: string
  message_type: string
  /** The address of a file. Without one it is null, or the text "null". */
  message_attachment: string | null
  message_alert?: boolean
}

/** A message that the app itself puts into a thread. */
export interface LocalMessage {
  message: Partial<Omit<MessageCentreMessage, 'message_id'>> & { message_id?: string | number | false }
  /** The thread; the app's first message centre unless given. */
  tab_id?: string | false
  showTab?: boolean
}

/** What the player's shared code knows of messages and the owner's tools: variables, with their values before the start. */
export const messagesState = {
  messageCentre_is_in_app: false,
}

/** What `messages/` and `appSwitcher/` do for code that can't import them. */
export interface MessagesCalls {
  /** Puts a message into the app's message centre, and opens that when `showTab` is set. False when it can't. */
  messageCentre_addMessage(options: LocalMessage): false | undefined
  /** Whether the user has the message centre in front. */
  isMessageCentreVisible(): boolean
  /** Opens the message centre, unless it is in front already. */
  goMessageCentre(): void
  /** Leaves an app opened in the preview player. */
  exitAppPreview(): void
  /** Starts the gestures that leave an app opened in the preview player. */
  watchForShake(threshold: number): void
  /** Opens another app of the builder, if its service takes the login. */
  openOtherApp(
    appcode: string,
    login: { username: string; password: string; appcode: string; deviceid: string | null },
  ): void
}
