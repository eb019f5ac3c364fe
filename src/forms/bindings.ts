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
  /** `isChange` is false when the form comes on show. */
  react(isChange: boolean): void
  /** A binding that calculates a value: it runs whenever the form reloads, and so also when it comes on show. */
  calculates?: boolean
  /** A binding that may clear a value: it waits until a form that comes on show has all of them. */
  clears?: boolean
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

/** Forms that come on show: what is being filled in there is no change. */
const filling = new WeakSet<FormWidget>()

/** The reaction at work runs because a form has come on show: what follows from it is no change by the user either. */
let isLook = false

/** Lets fields react to the values of others. */
export const bindings = {
  /** The form comes on show: everything that follows a value does so once. */
  start(form: FormWidget): void {
    const reactions = reactionsOf(form)
    filling.add(form)
    for (const reaction of reactions) if (!reaction.calculates && !reaction.clears) run(reaction, false)
    form.reload()
    filling.delete(form)
    for (const reaction of reactions) if (reaction.clears) run(reaction, false)
  },

  /** A field has another value. */
  follow(form: FormWidget, field: FormField): void {
    const names = [field.name, ...field.controls.map(({ name }) => name)]
    for (const reaction of reactionsOf(form)) {
      if (reaction.clears && filling.has(form)) continue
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

function run(reaction: Reaction, isChange = !isLook): void {
  if (running.has(reaction)) return
  running.add(reaction)
  const before = isLook
  isLook = !isChange
  try {
    reaction.react(isChange)
  } finally {
    isLook = before
    running.delete(reaction)
  }
}
