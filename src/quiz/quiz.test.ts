import { beforeEach, expect, test, vi } from 'vitest'
import { deviceStore } from '../core/deviceStore.ts'
import { local } from '../core/local.ts'
import { TabPanel } from '../screen/index.ts'
import { localiseText } from '../ui/localiseText.ts'
import { pastQuizzes, pastResult, quizHistory } from './history.ts'
import { historyTab } from './historyTab.ts'
import { quiz, quizState } from './quiz.ts'
import { isSolved, scoreOf, solutionOf, type QuizQuestion, type QuizResult } from './result.ts'

const question = (...answers: [title: string, isRight?: boolean][]): QuizQuestion => ({
  quiz_title: answers.map(([title]) => title).join(),
  answers: answers.map(([answer_title, isRight]) => ({
    answer_title,
    answer_correct: String(isRight ?? false),
  })),
})

const result = (questions: QuizQuestion[], answers: string[]): QuizResult => ({
  questions,
  answers,
  solutions: questions.map(solutionOf),
})

const finish = (exam_type: string, finished: QuizResult) =>
  quizHistory.saveQuizDataToLocalStorage(
    { exam_date: new Date(2026, 11, 19), exam_score: scoreOf(finished), exam_type },
    finished,
  )

const sums = question(['4', true], ['5'])
const several = question(['A', true], ['B'], ['C', true])

beforeEach(() => localStorage.clear())

test.each([
  [[sums, sums, sums], ['4', '4', '5'], '66%'],
  [Array<QuizQuestion>(50).fill(sums), Array<string>(29).fill('4'), '58%'],
  [[several, several], ['C', 'B'], '50%'],
  [[question(['A'], ['B'])], ['A'], '0%'],
  [[{ answers: [null, { answer_title: 4, answer_correct: true }] } as QuizQuestion], ['4'], '100%'],
])('the score counts whole per cent of all questions (%#)', (questions, answers, score) => {
  expect(scoreOf(result(questions, answers))).toBe(score)
})

test('the history is stored in its old form, whatever the texts hold', () => {
  const odd = question(['salt &* butter', true])
  const country = vi.spyOn(localiseText, 'getCountry').mockReturnValue('GB')
  finish('Tea & coffee', result([odd, several], ['salt &* butter']))
  country.mockReturnValue('US')
  finish('Sums', result([sums], ['5']))

  expect(local.getItem('quiz_exam_date')).toBe('19/12/2026&12/19/2026&')
  expect(local.getItem('quiz_exam_useranswer')).toBe(
    String.raw`[{"answer":"salt \u0026* butter"}]&*[{"answer":"5"}]&*`,
  )
  expect(local.getItem('quiz_exam_correctanswer')?.split('&*')[1]).toBe(
    '[{"answer":"4","correct_answers_array":["4"]}]',
  )
  expect(pastQuizzes()).toEqual([
    { date: '19/12/2026', type: 'Tea & coffee', score: '50%' },
    { date: '12/19/2026', type: 'Sums', score: '0%' },
  ])
  expect(pastResult(0)).toEqual(result([odd, several], ['salt &* butter']))
})

test('quizzes of older versions can be read, and a damaged one harms no other', () => {
  finish('Sums', result([several], ['A']))
  finish('Sums', result([sums], ['4']))
  const [, second] = (local.getItem('quiz_exam_data') ?? '').split('&*')
  local.setItem('quiz_exam_data', `[{&*${second}&*`)
  local.setItem('quiz_exam_correctanswer', '[{"answer":"A / C"}]&*[{"answer":"4"}]&*')
  expect(pastResult(0)).toBeUndefined()
  expect(isSolved(pastResult(1)!, 0)).toBe(true)
})

test('the history has every quiz at each look, also as the first card of an app', () => {
  const history = historyTab.createQuizHistoryPanel('quizHistory', 'Past')
  finish('Sums', result([sums], ['4']))
  const app = new TabPanel({ fullscreen: true, items: [history, { title: 'Quiz' }] }).show()
  const rows = () => app.items[0]?.el.querySelectorAll('.x-list-row').length
  expect(rows()).toBe(1)
  app.setActiveItem(1)
  finish('Letters', result([several], ['A']))
  app.setActiveItem(0)
  expect(rows()).toBe(2)
})

test('a patch may replace how a question is shown, after the quiz and later', () => {
  const now = vi.spyOn(quiz, 'showQuestionData').mockReturnValue()
  const later = vi.spyOn(historyTab, 'showQuestionData_History').mockImplementation(vi.fn())
  const tapSecond = () => [...document.querySelectorAll<HTMLElement>('.quiz_section')].at(-1)?.click()
  Object.assign(quizState, { quiz_data: [sums, several], quiz_userAnswers: ['4', 'B'] })
  const summary = quiz.createQuizResultPanel()
  tapSecond()
  expect(now).toHaveBeenCalledWith(1)
  summary.destroy()
  historyTab.createQuizResultPanel_History([sums, several], ['4', 'B'], ['4', 'A / C'])
  tapSecond()
  expect(later).toHaveBeenCalledWith(1, [sums, several], ['4', 'B'], ['4', 'A / C'])
})

test('a quiz that does not fit into the store leaves the history as it was', () => {
  finish('Sums', result([sums], ['4']))
  const before = { ...localStorage }
  vi.spyOn(console, 'error').mockReturnValue()
  const setItem = local.setItem.bind(local)
  vi.spyOn(local, 'setItem').mockImplementation((key, value, options) => {
    if (key === 'quiz_exam_data' && String(value).length > before[local.storageKey(key)]!.length) {
      throw new Error('full')
    }
    setItem(key, value, options)
  })
  finish('Sums', result([sums], ['4']))
  expect({ ...localStorage }).toEqual(before)
})

test('the history stays readable in a store that takes no text at all any more', () => {
  finish('Sums', result([sums], ['4']))
  const before = pastQuizzes()
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(deviceStore, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  finish('Sums', result([sums], ['4']))
  expect(pastQuizzes()).toEqual(before)
})
