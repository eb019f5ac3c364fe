import { dependencyOf } from './dependencies.ts'
import { titleOf } from './dynamicTitle.ts'
import { equationOf } from './equations.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { optionsOf } from './selectData.ts'
import { totalOf } from './totals.ts'

/** Something in a form that follows the values of fields. */
export interface Reaction {
  /** Names of the fields that it follows. */
  reads: readonly string[]
  react(): void
  /** It calculates a value: it runs whenever the form reloads, and so also when it comes on show. */
  calculates?: boolean
}

/** What may follow other fields: each gives the reaction of a field, if it has one. Formulas come after the totals they read. */
const kinds: readonly ((form: FormWidget, field: FormField) => Reaction | undefined)[] = [
  dependencyOf,
  optionsOf,
  totalOf,
  equationOf,
]

/** The reactions of a form, by its list of fields: that is another one when the form gets other fields. */
const known = new WeakMap<FormWidget['fields'], readonly Reaction[]>()

/** Those at work. Fields that follow each other in a circle must not do so for ever. */
const running = new Set<Reaction>()

/** Lets fields react to the values of others. */
export const bindings = {
  /** The form comes on show: everything that follows a value does so once. */
  start(form: FormWidget): void {
    for (const reaction of reactionsOf(form)) if (!reaction.calculates) run(reaction)
  },

  /** A field has another value. */
  follow(form: FormWidget, field: FormField): void {
    const names = [field.name, ...field.controls.map(({ name }) => name)]
    for (const reaction of reactionsOf(form)) {
      if (reaction.reads.some((name) => names.includes(name))) run(reaction)
    }
  },

  calculate(form: FormWidget): void {
    for (const reaction of reactionsOf(form)) if (reaction.calculates) run(reaction)
  },
}

function reactionsOf(form: FormWidget): readonly Reaction[] {
  const { fields } = form
  let reactions = known.get(fields)
  if (!reactions) {
    const ofFields = kinds.flatMap((kind) => fields.flatMap((field) => kind(form, field) ?? []))
    reactions = [...ofFields, titleOf(form) ?? []].flat()
    known.set(fields, reactions)
  }
  return reactions
}

function run(reaction: Reaction): void {
  if (running.has(reaction)) return
  running.add(reaction)
  try {
    reaction.react()
  } finally {
    running.delete(reaction)
  }
}
