import { html } from 'lit-html'
import { List, Store, type Panel, type PanelConfig } from '../screen/index.ts'
import { listRow } from '../ui/listRow.ts'
import { stateView } from '../ui/stateView.ts'
import { pastQuizzes, pastResult, type PastQuiz } from './history.ts'
import type { QuizQuestion } from './result.ts'
import { openReview, openSummary } from './summary.ts'

/** The list of past quizzes. */
export const historyTab = {
  createQuizHistoryPanel(_name: string, title: string): PanelConfig {
    const list = new List<PastQuiz>({
      cls: 'oddevenlist leads-on',
      row: ({ type, date, score }) =>
        listRow({ title: type, text: date, aside: html`<span class="quiz_badge">${score}</span>` }),
      emptyText: stateView('empty'),
      onTap: (_quiz, position) => historyTab.showQuestionDetail(list, position),
    })
    const update = (panel: Panel) => historyTab.updateQuizHistoryTab(panel)
    return {
      title,
      scroll: true,
      items: [list],
      // The first card of an app renders, but is on show already.
      listeners: { render: update, beforeshow: update },
    }
  },

  /** Reads the quizzes anew: some may have been finished since. */
  updateQuizHistoryTab({ items: [list] }: Panel): void {
    if (list instanceof List) (list as List<PastQuiz>).setStore(new Store(pastQuizzes()))
  },

  showQuestionDetail(_list: List<PastQuiz>, position: number): void {
    const result = pastResult(position)
    if (!result) return
    const { questions, answers, solutions } = result
    historyTab.createQuizResultPanel_History(
      questions,
      answers,
      solutions.map(({ text }) => text),
      solutions.map(({ titles }) => titles),
    )
  },

  /** Opens the summary of a past quiz. `texts` and `titles` are the right answers, as people read them and one by one. */
  createQuizResultPanel_History(
    questions: QuizQuestion[],
    answers: string[],
    texts: string[],
    titles: string[][] = texts.map((text) => [text]),
  ): Panel {
    const solutions = texts.map((text, at) => ({ text, titles: titles[at] ?? [] }))
    return openSummary({ questions, answers, solutions }, (question) =>
      historyTab.showQuestionData_History(question, questions, answers, texts),
    )
  },

  /** Opens one question of a past quiz, from 0 on. */
  showQuestionData_History(
    position: number,
    questions: QuizQuestion[],
    answers: string[],
    texts: string[],
  ): Panel {
    const solutions = texts.map((text) => ({ text, titles: [text] }))
    return openReview({ questions, answers, solutions }, position)
  },
}
