import { dependencyOf } from './dependencies.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'

/** Something in a form that follows the values of fields. */
export interface Reaction {
  /** Names of the fields that it follows. */
  reads: readonly string[]
  react(): void
  /** It calculates a value: it also runs whenever the form reloads. */
  calculates?: boolean
}

/** What may follow other fields: each gives the reaction of a field, if it has one. */
const kinds: readonly ((form: FormWidget, field: FormField) => Reaction | undefined)[] = [dependencyOf]

const reactions = new WeakMap<FormWidget, Reaction[]>()

/** Lets fields react to the values of others. */
export const bindings = {
  /** The form comes on show: everything that follows a value does so once. */
  start(form: FormWidget): void {
    const all = form.fields.flatMap((field) => kinds.flatMap((kind) => kind(form, field) ?? []))
    reactions.set(form, all)
    for (const reaction of all) if (!reaction.calculates) reaction.react()
  },

  /** A field has another value. */
  follow(form: FormWidget, field: FormField): void {
    const names = [field.name, ...field.controls.map(({ name }) => name)]
    for (const reaction of reactions.get(form) ?? []) {
      if (reaction.reads.some((name) => names.includes(name))) reaction.react()
    }
  },

  calculate(form: FormWidget): void {
    for (const reaction of reactions.get(form) ?? []) if (reaction.calculates) reaction.react()
  },
}
