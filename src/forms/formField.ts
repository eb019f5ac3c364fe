import { create, Panel, type Component } from '../screen/index.ts'
import { Field } from '../screen/fields.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { readOptions, type ReadDefinition } from './fieldMap.ts'
import { fieldTypeOf, type FieldType } from './fieldTypes.ts'
import type { FormWidget } from './form.ts'
import { plainTitle } from './plainTitle.ts'
import { HiddenField } from './hiddenField.ts'
import { typedValues } from './typedValues.ts'
import type { FieldOptions, FormValues } from './types.ts'

/** One field of a form, with the controls that show it. */
export class FormField {
  readonly id: string
  readonly definition: ReadDefinition
  readonly name: string
  /** As people read it: a required field has a star. */
  readonly title: string
  /** Required. */
  readonly req: boolean
  readonly option: FieldOptions
  /** What it draws in the form, in order: a group is one box. */
  parts: readonly Component[] = []
  /** The controls in its parts. */
  controls: readonly Field[] = []
  /** Set while a dependency keeps the field empty: what emptying has left in it, as JSON. */
  emptied: string | undefined
  /** The values that it depended on when it was looked at last. */
  heard: string | undefined
  private readonly type: FieldType | undefined
  private readonly form: FormWidget

  constructor(id: string, definition: ReadDefinition, form: FormWidget) {
    const { name, title, req } = definition
    this.id = id
    this.definition = definition
    this.name = name
    this.req = Boolean(req)
    this.title = req && !title.endsWith('*') ? `${title}*` : title
    this.option = readOptions(definition)
    this.type = fieldTypeOf(definition.type)
    this.form = form
  }

  /** The title without its markup, for controls. */
  get label(): string {
    return plainTitle(this.title)
  }

  /** The control that has the field's own name. */
  get control(): Field | undefined {
    return this.controls.find((control) => control.name === this.name)
  }

  get value(): unknown {
    return this.read()[this.name]
  }

  /** A formula that nobody asks for, such as the price of an extra. One that lacks what it reads itself is just empty. */
  get isWaiting(): boolean {
    const { equation, dependency } = this.option
    if (!equation?.formula || !this.emptied) return false
    const asked = typedValues.fieldsIn(dependency?.fields)
    return !typedValues.fieldsIn(equation.vars).some((name) => asked.includes(name))
  }

  /** Shows a value and tells everybody who depends on it. An equal one changes nothing. */
  setValue(value?: unknown): void {
    if (isSame(this.value, value)) return
    this.write(value)
    this.form.changed(this)
  }

  /** Empties it until somebody asks for it, and all members of a group. Selects and sliders go to their first value. */
  clear(): void {
    const { control, controls, type, option } = this
    // Headers and groups have no value of their own: in sight they stay as they are.
    if (!control && option.dependency?.display !== 'hidden') return
    this.change(() => {
      if (type?.isGroup) for (const member of controls) member.setValue('')
      else if (control) this.write(undefined)
      this.emptied = JSON.stringify(this.read())
    })
  }

  /** Does something to the field, and tells everybody who depends on it when that empties it or gives it other values. */
  change(work: () => void): void {
    const look = () => JSON.stringify([this.read(), Boolean(this.emptied)])
    const before = look()
    work()
    if (look() !== before) this.form.changed(this)
  }

  /** Shows a value and tells nobody. */
  write(value: unknown): void {
    if (this.type?.write) this.type.write(this, value, this.form)
    else this.control?.setValue(value ?? '')
  }

  /** Its values by name: a group has one for each member. */
  read(): FormValues {
    return (
      this.type?.read?.(this, this.form) ??
      Object.fromEntries(this.controls.map((control) => [control.name, control.getValue()]))
    )
  }

  reset(): void {
    for (const control of this.controls) control.reset()
    this.type?.reset?.(this, this.form)
  }

  setHidden(isHidden: boolean): void {
    const changed = this.parts.filter((part) => !(part instanceof HiddenField) && part.shown === isHidden)
    for (const part of changed) part.setHidden(isHidden)
    if (changed.length > 0) this.form.arrange()
  }

  /** Makes its parts. */
  build(): void {
    const { definition, form, type } = this
    const built = [type?.build(this, form) ?? []].flat().map((item) => create(item))
    this.controls = built.flatMap(controlsIn)
    this.parts = type?.isGroup ? [this.boxAround(built)] : built
    for (const part of this.parts) part.addCls(`fieldElType_${definition.type} fieldEl_${this.name}`)
    for (const control of this.controls) {
      this.showMarkup(control)
      control.on('change', () => this.changedByUser())
      control.el.addEventListener('input', () => this.changedByUser())
    }
    const { hidden } = definition
    if (hidden === 'true' || hidden === 'app' || form.options.hideFields?.[this.name]) this.parts[0]?.hide()
  }

  /** Links and formatting in the title of a control, or of a group's member. A slider writes its value there. */
  private showMarkup(control: Field): void {
    const { child, type } = this.definition
    const title = this.type?.isGroup ? child.find(({ name }) => name === control.name)?.title : this.title
    const isShown = control.config.label && type !== 'slider'
    if (isShown && title?.includes('<')) control.setLabel(ownerHtml(title))
  }

  changedByUser(): void {
    this.form.isBegun = true
    this.form.changed(this)
    if (this.form.autosave && this.type?.autosave) this.form.save(this.type.autosave === 'state')
  }

  private boxAround(items: Component[]): Panel {
    const box = new Panel({ cls: 'form_group_fieldset', items })
    box.el.setAttribute('role', 'group')
    if (items.length <= 1) box.addCls('form_group_fieldset_single_field')
    Object.assign(box.el.style, this.option.extraCSS)
    if (!this.title.trim()) box.addCls('form_group_fieldset_no_title')
    else {
      const heading = create({ xtype: 'component', cls: 'form_group_title', content: ownerHtml(this.title) })
      box.el.setAttribute('aria-labelledby', heading.id)
      box.insert(0, heading)
    }
    return box
  }
}

function controlsIn(part: Component): Field[] {
  if (part instanceof Field) return [part as Field]
  return part instanceof Panel ? part.items.flatMap(controlsIn) : []
}

/** Nothing and an empty text are the same, a number and its text are, too. An empty list is always news. */
function isSame(old: unknown, value: unknown): boolean {
  if (Array.isArray(old) && Array.isArray(value)) {
    return value.length > 0 && value.length === old.length && value.every((one, at) => one === old[at])
  }
  return old === value || String(old ?? '') === String(value ?? '')
}
