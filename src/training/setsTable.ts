import { html, type TemplateResult } from 'lit-html'
import { Panel } from '../screen/index.ts'
import { keepDecimals } from '../screen/fields.ts'
import { makeRoomForTyping } from '../shell/typing.ts'
import type { ExerciseSet } from './types.ts'

const values = ['reps', 'weight'] as const

/**
 * What has been typed in the fields of each exercise until it is recorded: people look at other tabs between two sets, and the
 * plan may come anew meanwhile.
 */
const typed = new Map<string, Record<string, string>>()

/** The sets of an exercise: what is aimed at, and fields for what was done. */
export class SetsTable extends Panel {
  private readonly sets: ExerciseSet[]
  private readonly owner: string

  /** `owner` names the exercise and its user. */
  constructor(sets: ExerciseSet[], isDone: boolean, owner: string) {
    super({ cls: 'exercise_sets', content: table(sets, isDone, owner) })
    this.sets = sets
    this.owner = owner
    makeRoomForTyping(this)
  }

  /** Takes what was typed into the sets, as far as they are complete. False when one lacks something. */
  takeComplete(): boolean {
    const isComplete = this.sets.every((set, position) => this.take(set, position))
    if (isComplete) typed.delete(this.owner)
    return isComplete
  }

  /** Takes what was typed. A set that lacks something counts as not done. */
  takeSkipped(): void {
    this.sets.forEach((set, position) => {
      if (!this.take(set, position)) Object.assign(set, { reps: 0, weight: 0 })
    })
    typed.delete(this.owner)
  }

  private take(set: ExerciseSet, position: number): boolean {
    const [reps = '', weight = ''] = values.map(
      (name) => this.el.querySelector<HTMLInputElement>(`.training_actual_${name}${position}`)?.value,
    )
    if (!reps || !weight) return false
    Object.assign(set, { reps, weight })
    return true
  }
}

function table(sets: readonly ExerciseSet[], isDone: boolean, owner: string): TemplateResult {
  return html`<table>
    <thead>
      <tr>
        <td></td>
        <th colspan="2" scope="colgroup">Target</th>
        <th colspan="2" scope="colgroup">Actual</th>
      </tr>
      <tr>
        ${['Set', 'Reps', 'Weight', 'Reps', 'Weight'].map((name) => html`<th scope="col">${name}</th>`)}
      </tr>
    </thead>
    <tbody>
      ${sets.map((set, position) => row(set, position, isDone, owner))}
    </tbody>
  </table>`
}

function row(set: ExerciseSet, position: number, isDone: boolean, owner: string): TemplateResult {
  const field = (name: (typeof values)[number]) => {
    const key = `${name}${position}`
    return html`<td>
      <input
        type="number"
        inputmode="decimal"
        min="0"
        step="any"
        class="training_actual_${key}"
        aria-label="Set ${position + 1}, ${name}"
        ?readonly=${isDone}
        .value=${String((!isDone && typed.get(owner)?.[key]) || set[name] || '')}
        @beforeinput=${keepDecimals}
        @input=${({ target }: Event) =>
          typed.set(owner, { ...typed.get(owner), [key]: (target as HTMLInputElement).value })}
      />
    </td>`
  }
  return html`<tr>
    <th scope="row">${position + 1}</th>
    <td>${set.reps_target}</td>
    <td>${set.weight_target}</td>
    ${values.map(field)}
  </tr>`
}
