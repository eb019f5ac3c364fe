import { html, nothing, type TemplateResult } from 'lit-html'
import { followReturn } from '../core/followReturn.ts'
import type { Tab } from '../core/types.ts'
import { List, type PanelConfig } from '../screen/index.ts'
import { pageBackground } from '../shell/page.ts'
import { stateView } from '../ui/stateView.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { today } from './dates.ts'
import { exercisePage, isExercising } from './exercisePage.ts'
import { failedView } from './failedView.ts'
import { stepBar } from './stepBar.ts'
import { exerciseRows, lastAnswer, saveReply, shownCycle, trainingData } from './trainingData.ts'
import { isCycle, trainingRequests } from './trainingRequests.ts'
import type { TrainingExercise } from './types.ts'

/** The tab with a week of training. */
export const trainingTab = {
  createFitnessTracker(_name: string, title: string, _more: 0 | 1, tab?: Tab): PanelConfig {
    followReturn(followPlan)
    return {
      title,
      cls: 'page',
      scroll: true,
      bodyStyle: pageBackground(tab),
      items: [exerciseList(tab)],
      dockedItems: [weekBar()],
    }
  },

  /** Shows the week of that number, or the current one, and gives the answer. Without one the week on show stays. */
  async updateTrainingCycleSession(targetCycleId: number | false): Promise<object | false> {
    let answer: object | false = false
    const asking = trainingRequests.ask({ cycleNo: targetCycleId }, (_result, reply) => {
      answer = reply
      if (!isCycle(reply)) return
      lastAnswer.day = today()
      trainingData.refineTrainingData(reply)
    })
    await whileMasked(asking)
    return answer
  },

  /** Opens the first exercise that is still to do. */
  onStartFitnessTracker(): void {
    const next = shownCycle()?.exercises.find(({ complete }) => !complete)
    if (next) exercisePage.createFitnessExercisePanel(next.id)
  },
}

/** Phones keep an app open for days: who comes back on another one gets the plan as it is by then. */
export function followPlan(): void {
  const now = today()
  if (now === lastAnswer.day || !shownCycle() || isExercising()) return
  void trainingRequests.ask({}, (result, reply) => {
    if (!isCycle(reply) || isExercising()) return
    lastAnswer.day = now
    saveReply(result, reply)
    trainingData.refineTrainingData(reply)
  })
}

function exerciseList(tab: Tab | undefined): List<TrainingExercise> {
  const list = new List<TrainingExercise>({
    cls: 'leads-on',
    store: exerciseRows,
    row: exerciseRow,
    rowCls: ({ cls }) => `category ${cls}`,
    groupBy: (exercise) => exercise.session_title,
    onTap: ({ id }) => exercisePage.createFitnessExercisePanel(id),
  })
  const showState = () => list.setEmptyText(emptyText(tab))
  showState()
  return list.on('destroy', exerciseRows.follow(showState))
}

function emptyText(tab: Tab | undefined): TemplateResult {
  if (shownCycle()) return stateView('empty', { text: 'No exercises this week' })
  return failedView(trainingData.current, tab, () => trainingTab.updateTrainingCycleSession(false))
}

function exerciseRow({ id, title, calories, complete }: TrainingExercise): TemplateResult {
  return html`<div class="row menu_category_item" title=${title}>
    <div class="row-text exercise-label">${title}</div>
    ${complete ? html`<span class="exercise-check check_${id}" role="img" aria-label="Done"></span>` : nothing}
    ${calories ? html`<div class="row-aside exercise-calories">${calories}</div>` : nothing}
  </div>`
}

function weekBar() {
  return stepBar({
    cls: 'training_week_bar content_footer_bar',
    middleCls: 'training_week_navigator_bar-WeekButton',
    store: exerciseRows,
    label: () => {
      const week = shownCycle()?.cycleID
      return week == null ? '' : `Week ${week}`
    },
    home: 'go to the current week',
    onStep(step) {
      const week = Number(shownCycle()?.cycleID ?? NaN)
      // Without a week to count from, each button asks for the current one.
      const isKnown = step !== 0 && !Number.isNaN(week)
      void trainingTab.updateTrainingCycleSession(isKnown && week + step)
    },
  })
}
