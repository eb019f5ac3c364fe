import { own } from '../core/own.ts'
import { person } from '../core/person.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Component, Item, Panel } from '../screen/index.ts'
import { closeKeyboard, Form } from '../screen/fields.ts'
import { dispatch } from '../shell/dispatch.ts'
import { lock } from '../shell/lock.ts'
import { closePage } from '../shell/page.ts'
import { makeRoomForTyping } from '../shell/typing.ts'
import { helpers } from '../services/helpers.ts'
import { bindings } from './bindings.ts'
import { Breadcrumb } from './breadcrumb.ts'
import { disableControls } from './disabling.ts'
import { fieldsIn } from './fieldMap.ts'
import { FormField } from './formField.ts'
import { formData } from './formData.ts'
import { alignLabels, backgroundOf, growTextAreas } from './layout.ts'
import { photos } from './photos.ts'
import { hasRecordButtons } from './titleBar.ts'
import { validation } from './sending/validation.ts'
import type { FieldMap, FormOptions, FormParent, FormValues } from './types.ts'

/** How long a closed form is still on its way. */
const leavingTime = 500

/**
 * A form made from a field map: the builder's, or one that a feature writes. It keeps what the user enters, hands it to the
 * record list or form that it belongs to, and sends it.
 *
 * `openForm` shows one as a page. Others are put where their maker wants them:
 *
 *     const form = new forms.FormWidget('Reviews', { fields, submitFn: (review) => send(review) })
 *     panel.add(form.panel)
 */
export class FormWidget implements FormParent {
  readonly title: string
  readonly options: FormOptions
  readonly tab: Tab | undefined
  /** The record list or form that it belongs to. */
  readonly parent: FormParent | undefined
  /** Its id in `widgets`. */
  readonly widgetID: string
  /** Holds the fields. It has no title bar of its own. */
  readonly panel: Form
  /** In their order. */
  fields: readonly FormField[] = []
  /** The record that fills the fields, when one is being edited. */
  readonly record: FormValues | undefined
  /** The form saves into its parent at every change. */
  readonly autosave: boolean
  readonly crumbs: Breadcrumb | undefined
  /** What it keeps of its replies, by their paths. */
  readonly apiStore: Record<string, unknown> = {}
  /** Opens the screen of a field by itself, each time the form comes on show. */
  autoOpen: (() => void) | undefined
  /** The page that it was opened in. */
  page: Panel | undefined
  /** The title made of its values, for tabs that describe one. */
  dynamicTitle: string | undefined
  /** The field whose subform is open. */
  openSubform: FormField | undefined
  /** The user has filled in something. */
  isBegun = false
  /** The form has been closed, and its parent has been told. */
  hasLeft = false
  /** What the next reload brings back into sight. */
  private returnPoint: { part: Component; isAnimated: boolean } | undefined
  private map: unknown
  private isBuilt = false
  private isComing = false
  private arranging = 0
  /** A record form with a plain back button saves when it is left. */
  private savesOnLeaving: boolean
  /** Undoes `disableFields`. */
  private enable: (() => void) | undefined
  /** Takes back what `openByItself` has begun. */
  private stopOpening: (() => void) | undefined

  constructor(title: string, options: FormOptions = {}, tabId?: string | null) {
    this.title = title
    this.options = options
    this.parent = parentOf(options)
    this.tab = findTab(title, options, tabId)
    const { isMainTab, duplicate = '', cls = '' } = options
    this.widgetID = `${helpers.lettersAndDigits(title)}${options.tab?.tab_id ?? ''}form${duplicate}`
    this.record = options.data || this.parent?.getFormData?.() || undefined
    this.autosave = this.tab?.as === undefined ? options.autosave !== false : this.tab.as === 'true'
    this.savesOnLeaving = this.autosave && hasRecordButtons(options)
    const path = options.crumbs ?? this.tab?.crumbs === 'true'
    if (path) this.crumbs = new Breadcrumb(title, this, Array.isArray(path) ? path : [])
    this.panel = new Form({
      id: isMainTab ? `formPanel_${this.tab?.tab_id}` : undefined,
      title,
      cls: `form_panel ${options.formName ?? helpers.lettersAndDigits(this.widgetID)} ${cls}`,
      bodyCls: `${options.fPanelClass ?? ''} ${isMainTab ? 'tab_background_image' : ''}`,
      bodyStyle: isMainTab ? backgroundOf(this) : undefined,
      scroll: isMainTab,
    })
    if (options.tabbar !== false) makeRoomForTyping(this.panel)
    this.map = options.fields ?? this.tab?.tab_blob
    // Most cards on the bar are not looked at in the first moment.
    if (!isMainTab) this.build()
    for (const event of ['render', 'show', 'activate']) this.panel.on(event, () => this.comeOnShow())
    // Saved or not: once its fields have gone, too, nothing may refer to some of its pictures.
    this.panel.on('destroy', () => setTimeout(() => void photos.removeUnused()))
    // What still waits for a login would keep the form in memory.
    this.panel.on('destroy', () => this.stopOpening?.())
    dispatch.recycleWidget(this.widgetID, this)
  }

  /** Gives a form that is there already its fields. */
  fill(map: FieldMap): void {
    this.map = map
    this.build()
    if (this.panel.rendered) this.start()
  }

  getField(name: string): FormField | undefined {
    return this.fields.findLast((field) => field.name === name)
  }

  /** All that has been entered, by field name; a subform's records and the parent form's values, too. */
  getData(): FormValues {
    return formData.gather(this)
  }

  /**
   * Hands the data to the parent; while the user `isTyping`, nothing is remembered for later forms. False when the parent
   * could not keep them.
   */
  save(isTyping = false): FormValues | false {
    // A list inside changes the records themselves: totals must not be stored as they were before.
    if (this.openSubform) this.changed(this.openSubform)
    return formData.save(this, isTyping)
  }

  /** Takes over the record of the subform that is open. */
  saveFormData(record: FormValues, isTyping = false): boolean {
    this.isBegun = true
    this.openSubform?.setValue([{ item: record }])
    return !this.autosave || this.save(isTyping) !== false
  }

  /** The user has deleted the record of the subform that is open. */
  deleteItem(): void {
    this.openSubform?.setValue()
    if (this.autosave) this.save(true)
  }

  /** The subform is closing. */
  cancelEditing(): void {
    this.openSubform = undefined
  }

  /** Deletes the record that is being edited, and closes the form. */
  remove(): void {
    formData.remove(this)
  }

  /** Whether its fields can be read and the rules of `submitValidation` are met. If not, the user is told. */
  isValid(): boolean {
    return this.panel.check() && validation.meetsRules(this)
  }

  /** A field has another value: what depends on it follows. */
  changed(field: FormField): void {
    for (const part of field.parts) growTextAreas(part)
    bindings.follow(this, field)
  }

  /** Fits labels and text areas to what is in sight, once that has been laid out. */
  arrange(): void {
    cancelAnimationFrame(this.arranging)
    this.arranging = requestAnimationFrame(() => {
      alignLabels(this.panel)
      growTextAreas(this.panel)
    })
  }

  /** Calculates totals and formulas anew, after a screen above has closed. */
  reload(): void {
    bindings.calculate(this)
    const { part, isAnimated } = this.returnPoint ?? {}
    part?.el.scrollIntoView({ behavior: isAnimated ? 'smooth' : 'auto' })
    this.returnPoint = undefined
  }

  /** Comes back to this part of the form when the screen that it opens has closed. */
  returnTo(part: Component, isAnimated = true): void {
    this.returnPoint = { part, isAnimated }
  }

  /** Every field gets its first value back. */
  reset(): void {
    this.isBegun = false
    for (const field of this.fields) field.reset()
    void photos.removeUnused()
    this.start()
  }

  /** Closes the form. What it has not saved yet is lost. */
  close(): void {
    this.savesOnLeaving = false
    const { page } = this
    if (page && !page.destroyed) closePage(page, () => page.hide({ type: 'slide', direction: 'right' }))
    else {
      this.panel.hide()
      this.leave()
    }
  }

  /** Saves and closes. A form that could not be saved stays open: false. */
  saveAndClose(): boolean {
    const isSaved = this.save() !== false
    if (isSaved) this.close()
    return isSaved
  }

  /** A tap on an earlier step of the path. False: the form has to stay, and so has all below it. */
  closeFromCrumb(): boolean {
    if (this.autosave && (!this.panel.check() || this.save() === false)) return false
    this.close()
    this.parent?.reload?.()
    return true
  }

  /** The form has been closed, by itself or from outside: by the phone's back key, or by another tab. */
  leave(): void {
    closeKeyboard()
    if (this.savesOnLeaving) this.save()
    this.savesOnLeaving = false
    this.hasLeft = true
    this.enable?.()
    this.enable = undefined
    this.reloadParent()
  }

  /** Lets the parent show what has changed; the form stays open. */
  reloadParent(): void {
    closeKeyboard()
    const { parent } = this
    parent?.cancelEditing?.()
    setTimeout(() => parent?.reload?.(), leavingTime)
  }

  /** Its panel renders, shows and becomes active in one turn, or does only one of these. */
  private comeOnShow(): void {
    if (this.isComing) return
    this.isComing = true
    setTimeout(() => (this.isComing = false))
    this.hasLeft = false
    if (!this.isBuilt) this.build()
    this.options.onShow?.()
    this.start()
    this.enable?.()
    if (this.options.disableFields) this.enable = disableControls()
    // Its own page comes first, and the subform's lies above it.
    this.openByItself()
  }

  /** What opens by itself waits for the login that the form's tab asks for. */
  private openByItself(): void {
    this.stopOpening?.()
    const timer = setTimeout(() => {
      if (!this.autoOpen || !this.panel.isVisible()) return
      if (this.tab && lock.lacksOwnLogin(this.tab))
        this.stopOpening = person.follow(() => this.openByItself())
      else this.autoOpen()
    })
    this.stopOpening = () => clearTimeout(timer)
  }

  private build(): void {
    this.isBuilt = true
    this.fields = fieldsIn(this.map).map(([id, definition]) => new FormField(id, definition, this))
    for (const field of this.fields) field.build()
    const items: Item[] = [
      // Counted by those who look for a field by its position.
      { xtype: 'component', hidden: true },
      ...this.fields.flatMap(({ parts }) => parts),
      { xtype: 'component', height: 100 },
    ]
    this.panel.removeAll()
    for (const item of items) this.panel.add(item)
  }

  private start(): void {
    bindings.start(this)
    this.arrange()
  }
}

/** Code from outside knows a parent by its id in `widgets`. */
export function parentOf({ parent }: Pick<FormOptions, 'parent'>): FormParent | undefined {
  return typeof parent === 'string' ? own(state.widgets, parent) : parent || undefined
}

/** The tab whose fields the form has. A record list keeps the fields of its record form. */
function findTab(
  title: string,
  { tab, parent }: FormOptions,
  tabId: string | null | undefined,
): Tab | undefined {
  const found = tab ?? dispatch.findTab(state.json_TabInfo?.tabs, parent ? 'viewdata' : 'form', title)
  return found && tabId ? { ...found, tab_id: tabId } : found
}
