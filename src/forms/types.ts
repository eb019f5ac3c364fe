import type { Widget } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Crumb } from './breadcrumb.ts'
import type { FormWidget } from './form.ts'
import type { ApiDescriptor, FormReply, TypedValue, TypedValues } from './valueTypes.ts'

/** A form's values by field name. */
export type FormValues = Record<string, unknown>

/** What a form consists of: the fields by id, in the builder's tab records and in forms that code makes. */
export type FieldMap = Record<string, FieldDefinition>

/**
 * One field as the builder or a feature describes it. Its type is a key of `fieldTypes`; the files of the types say what
 * they read of the rest.
 *
 *     { type: 'email', name: 'email', title: 'E-mail', order: 10, req: true }
 */
export interface FieldDefinition {
  type: string
  /** Names the field's value in the form's data. */
  name?: string | undefined
  /** The label, a box's heading, a button's text or the HTML of a header. */
  title?: string | undefined
  order?: number | string | undefined
  /** Required. */
  req?: boolean | undefined
  /** "true" or "app" hides it; its value still counts. */
  hidden?: unknown
  /** A text's placeholder, a radio group's first choice, a slider's start, ... */
  default_value?: unknown
  /** The first value of a field that no record fills. */
  value?: unknown
  /** The options, also as JSON text. */
  option?: FieldOptions | string | false | null | undefined
  /** The members of a group, the choices of a select. */
  child?: FieldDefinition[] | undefined
  maxLength?: number | string | undefined
  disabled?: boolean | undefined
  ticked?: boolean | undefined
  /** An extra class of a submit button. */
  cls?: string | undefined
  /** What the maker of the form does when a box is ticked or unticked. */
  listeners?: { check?: (() => void) | undefined; uncheck?: (() => void) | undefined } | undefined
  /** Told which member of a radio group has been chosen. */
  checkListener?: ((choice: { value: string }) => void) | undefined
}

/** What a field's `option` may hold for every type; the files of the types add their own. */
export interface FieldOptions {
  /** Shows, hides or clears the field by the values of others. */
  dependency?: {
    fields?: TypedValues
    display?: 'hidden'
    reset?: boolean
    resetOnChange?: boolean
  }
  /** Calculates its value, or a header's text. */
  equation?: { formula: string; vars: TypedValues; strict?: boolean }
  /** Decimals of the result. */
  dp?: number | string
  /** Remembers what was typed: true, or the name of the store. */
  inputMem?: boolean | string
  api?: ApiDescriptor
  /** Inline style of a group's box, by property. */
  extraCSS?: Record<string, string>
  [name: string]: unknown
}

/** Checks before a form is saved or sent: the first value that is empty or zero shows its alert. */
export interface ValidationRules {
  fields: (TypedValue & { alertTitle?: string; alert?: string })[]
}

/** How a form is made. All are optional; the builder's tab record has some of them, too. */
export interface FormOptions {
  /** Its tab; otherwise the first form tab of that title. */
  tab?: Tab | undefined
  /** Its fields; otherwise those of the tab. */
  fields?: FieldMap | undefined
  /** The record that fills the fields; otherwise the one that the parent is editing. */
  data?: FormValues | false | undefined
  /** The record list or form that it belongs to, or the id of that in `widgets`. */
  parent?: FormParent | string | false | undefined

  /**
   * "return" gives the title bar of a form that hands its record to its parent: one that saves by itself has a back
   * button, any other "Cancel" and a save button. Without it there is a back button only.
   */
  submitType?: string | boolean | undefined
  /** Saves into the parent at every change; the default. */
  autosave?: boolean | undefined
  /** The text of the save button. */
  saveButton?: string | false | undefined
  /** Replaces what the save button does. */
  saveButtonFn?: ((data: FormValues, form: FormWidget) => void) | undefined

  /** Replaces the sending. It asks `form.isValid()` itself. */
  submitFn?: ((data: FormValues, form: FormWidget) => unknown) | undefined
  submitValidation?: ValidationRules | undefined
  /** Told of the server's answer to what was sent. */
  submitSuccessFn?: ((data: FormValues, reply: FormReply) => void) | undefined

  /** Fields to hide, by name; "Submit" hides the buttons that send. */
  hideFields?: Record<string, unknown> | undefined
  /** Nothing can be changed. */
  disableFields?: boolean | undefined

  /** Runs each time it comes on show, before its own work. */
  onShow?: (() => void) | undefined
  /** Replaces what the back button does. */
  onBack?: ((form: FormWidget) => void) | undefined
  /** Runs before "Cancel" closes it. */
  onCancel?: (() => void) | undefined

  /** The card of a tab on the bar. */
  isMainTab?: boolean | undefined
  /** Ends its id in `widgets`, where another form of the same title must stay. */
  duplicate?: string | undefined
  cls?: string | undefined
  /** The class that marks the form; made from its id. */
  formName?: string | undefined
  /** The class of the element that holds the fields. */
  fPanelClass?: string | undefined
  /** A colour or a picture, in place of the tab's. */
  bgColour?: string | undefined
  /** False keeps the tab bar on show while something is typed. */
  tabbar?: boolean | undefined
  /** The path that led here, or true for a new one. */
  crumbs?: readonly Crumb[] | boolean | undefined
}

/** What a form finds at its parent, a record list or a form. Any widget may be one. */
export interface FormParent extends Widget {
  /** The record being edited, or with -1 the one before it; false when there is none. */
  getFormData?(offset?: number): FormValues | false
  /**
   * Takes over the record. False when it could not be kept: the form stays open then, and the user is told unless
   * something is only being typed.
   */
  saveFormData?(data: FormValues, isTyping?: boolean): boolean
  deleteItem?(): void
  /** A form saves itself after one of its subform's records has changed. */
  save?(isTyping?: boolean): unknown
  /** The form is closing. Half a second later the parent is asked to `reload`. */
  cancelEditing?(): void
  /** All values of a form. */
  getData?(): FormValues
  /** What a form keeps of its replies. */
  apiStore?: Record<string, unknown>
}
