import { html } from 'lit-html'
import { List, Store, type Panel, type PanelConfig } from '../screen/index.ts'
import { listRow } from '../ui/listRow.ts'
import { stateView } from '../ui/stateView.ts'
import { pastQuizzes, pastResult, type PastQuiz } from './history.ts'
import { openSummary } from './summary.ts'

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
    return {
      title,
      scroll: true,
      items: [list],
      listeners: { beforeshow: (panel: Panel) => historyTab.updateQuizHistoryTab(panel) },
    }
  },

  /** Reads the quizzes anew: some may have been finished since. */
  updateQuizHistoryTab({ items: [list] }: Panel): void {
    if (list instanceof List) (list as List<PastQuiz>).setStore(new Store(pastQuizzes()))
  },

  showQuestionDetail(_list: List<PastQuiz>, position: number): void {
    const result = pastResult(position)
    if (result) openSummary(result)
  },
}
