import { html } from 'lit-html'
import { local } from '../core/local.ts'
import { SegmentedButton } from '../screen/choiceFields.ts'
import { Component, type Panel } from '../screen/index.ts'
import { closePage, openPage } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { takeTotals } from './results.ts'
import { saveReply } from './trainingData.ts'
import { trainingRequests } from './trainingRequests.ts'
import type { TrainingCycle, TrainingExercise } from './types.ts'

/** The service knows each by its position. */
const difficulties = ['Easy', 'Average', 'Hard']
const difficultyKey = 'feedbackFitnessSession'

/** The end of a session: what it has brought, and how hard it was. */
export function openSummary({ session_id }: TrainingExercise, { cycleNo }: TrainingCycle): Panel {
  const { time, calories } = takeTotals()
  const difficulty = new SegmentedButton({
    name: 'difficulty',
    label: 'How hard was your workout?',
    options: difficulties.map((text) => ({ value: text, text })),
    // One may have been chosen on a summary that was left without "Finish".
    value: local.getItem(difficultyKey),
  })
  difficulty.on('change', (_: unknown, chosen: string) => local.keep(difficultyKey, chosen))
  const finish = () => {
    const chosen = local.getItem(difficultyKey)
    if (!chosen) {
      alerts.alert(
        'Session difficulty',
        'Please select how easy or hard you found this session before continuing',
      )
      return
    }
    local.forget(difficultyKey)
    const complete = { cycleNo, sessionNo: session_id, difficulty: Math.max(0, difficulties.indexOf(chosen)) }
    void trainingRequests.ask({ complete }, saveReply)
    closePage(page)
  }
  const page = openPage({
    title: 'Congratulations!',
    cls: 'page training_summary',
    animation: 'fade',
    back: { xtype: 'spacer' },
    items: [
      new Component({
        content: html`
          <h2>Training Complete</h2>
          <p>Total Time: <strong class="training_figure food_within">${time}</strong></p>
          <p>Calories: <strong class="training_figure food_within">${calories} kCal</strong></p>
        `,
      }),
      difficulty,
      button.createConfig({ text: 'Finish', handler: finish }),
    ],
  })
  return page
}
