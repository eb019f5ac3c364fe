/** Who has written a message: the app's user or the business. */
export type Side = 'userMessage' | 'adminMessage'

export type { LocalMessage, MessageCentreMessage } from '../core/areas/messages.ts'
