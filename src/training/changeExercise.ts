import { person } from '../core/person.ts'
import { List, Panel, Store, Toolbar, type Item } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { listRow } from '../ui/listRow.ts'
import { stateView } from '../ui/stateView.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { exercisePage } from './exercisePage.ts'
import { askFitness, credentials } from './service.ts'
import { saveCycle, trainingData } from './trainingData.ts'
import { trainingRequests } from './trainingRequests.ts'
import type { Alternative, TrainingCycle, TrainingExercise } from './types.ts'

/** Lets the user do something else in place of an exercise. */
export function changeButton(cycle: TrainingCycle, exercise: TrainingExercise): Item {
  return button.createHeaderConfig({ text: 'Change', handler: () => void offerOthers(cycle, exercise) })
}

async function offerOthers(cycle: TrainingCycle, exercise: TrainingExercise): Promise<void> {
  const { exerciseID } = exercise
  const answer = await whileMasked(askFitness('fitnessTraining', { ...credentials(), a: 'gre', exerciseID }))
  if (!answer) {
    alerts.alertConnectionError(264)
    return
  }
  const others = Array.isArray(answer) ? (answer as Alternative[]) : []
  const box: Panel = new Panel({
    cls: 'vl-panel-floating',
    label: 'Change To:',
    floating: true,
    modal: true,
    destroyOnHide: true,
    width: 320,
    height: 250,
    scroll: true,
    dockedItems: [
      new Toolbar({
        cls: 'header_bar_standard',
        title: 'Change To:',
        items: [button.createBackConfig({ preventBurgerButton: true, handler: () => void box.hide('pop') })],
      }),
    ],
    items: [
      new List<Alternative>({
        store: new Store(others),
        row: ({ name }) => listRow({ title: name }),
        emptyText: stateView('empty', { text: 'There is nothing to change it to' }),
        onTap(other) {
          box.hide('pop')
          change(cycle, exercise, other)
        },
      }),
    ],
  })
  // The next user has a plan of their own.
  box.on(
    'destroy',
    person.follow(() => void box.hide()),
  )
  box.show('pop')
}

function change(cycle: TrainingCycle, exercise: TrainingExercise, other: Alternative): void {
  const replace = {
    cycleNo: cycle.cycleNo,
    sessionNo: exercise.session_id,
    exerciseID_find: exercise.exerciseID,
    exerciseID_replace: other.exerciseID,
  }
  void trainingRequests.ask({ replace })
  Object.assign(exercise, other, { title: other.name })
  saveCycle(cycle)
  trainingData.refineTrainingData(cycle)
  exercisePage.createFitnessExercisePanel(exercise.id, true)
}
