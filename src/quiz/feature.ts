import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { showMore } from '../shell/showMore.ts'
import { quizHistory } from './history.ts'
import { historyTab } from './historyTab.ts'
import './quiz.css'
import { quiz, quizState } from './quiz.ts'
import { startPage } from './startPage.ts'

export const feature: Feature = {
  publish() {
    for (const record of [quizState, quiz, quizHistory, startPage, historyTab]) publish(record)
  },
  tabTypes: {
    quiz: {
      bar: (tab) => startPage.createQuizPanel(tab.name, tab.label, 0, tab.tab_id),
      list: (tab) =>
        showMore(startPage.createQuizPanel(tab.name, tab.label, 1, tab.tab_id), {
          tab,
          variable: 'quiz_panel',
        }),
    },
    quizHistory: {
      bar: (tab) => historyTab.createQuizHistoryPanel(tab.name, tab.label),
      list: (tab) =>
        showMore(historyTab.createQuizHistoryPanel(tab.name, tab.label), {
          tab,
          variable: 'quizHistory_panel',
        }),
    },
  },
  // Who looks at past quizzes has given up the one that runs.
  onTabSwitch: ({ tabType }) => void (tabType === 'quizHistory' && quiz.stopCountdown()),
}
