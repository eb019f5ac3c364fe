/** A value that the app's configuration describes: it says where to find it. */
export interface TypedValue {
  /**
   * app: `value`, or the tab login's name and password for "user" and "pass"; field: the form's value at that path;
   * template: the text filled from `formValues` and `responseData`; store: a value kept of an earlier reply; fixed: itself.
   */
  type: string
  value: unknown
  /** Writes a date into a pattern like "DD/MM/YYYY". */
  format?: { type: string; pattern?: string }[]
  /** Spreads a list of records over several parameters: "[x]" gives "items[0]price". */
  array_syntax?: string
  /** Picks one member of a kept list: the first whose value at the path meets the condition. */
  findInArray?: { path: string; condition: string }
}

export type TypedValues = Record<string, TypedValue> | readonly TypedValue[]

/** A call of a service that the app's configuration describes. */
export interface ApiDescriptor {
  url: string
  params?: Record<string, TypedValue>
  response?: ReplyRules
  [name: string]: unknown
}

/** How to read a service's reply. */
export interface ReplyRules {
  /** The reply is good when the value at the path meets the condition; the action follows a form that was sent. */
  success?: ReplyAction & { path: string; condition: string }
  /** What a bad reply does. */
  error?: ReplyAction
  /** Where the data proper are. */
  path?: string
  /** Puts values from elsewhere in the reply into each record. */
  lookups?: { fromPath: string; property?: string; toPath: string }[]
  /** Paths of values to keep for typed values of the type "store". */
  store?: string[]
}

export interface ReplyAction {
  message?: { title?: string; text?: string; short?: TypedValue; full?: TypedValue }
  /** "messageCentre" puts the full text there. */
  action?: string
}

/** What the builder's service answers to a form. */
export interface FormReply {
  /** "success", or what went wrong. */
  form_submit_status: string
  form_submit_message?: string
  form_submit_icon?: string
  user_id?: string
}
