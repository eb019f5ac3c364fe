/** Who has written a message: the app's user or the business. */
export type Side = 'userMessage' | 'adminMessage'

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
