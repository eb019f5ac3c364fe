import { isRecord } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { storeTogether } from '../core/storeTogether.ts'
import { localTime } from '../ui/localTime.ts'
import type { QuizResult, Solution } from './result.ts'

/** A quiz in the list of past ones. */
export interface PastQuiz {
  date: string
  type: string
  score: string
}

interface FinishedQuiz {
  exam_date: Date
  exam_score: string
  exam_type: string
}

/** The keys of the local store: each holds one item for every quiz, oldest first, and this sign after each item. */
const ends = {
  quiz_exam_date: '&',
  quiz_exam_score: '&',
  quiz_exam_type: '&',
  quiz_exam_data: '&*',
  quiz_exam_useranswer: '&*',
  quiz_exam_correctanswer: '&*',
}

/** Stands for the sign in the names of types. */
const wideAmpersand = '＆'

type Key = keyof typeof ends

export const quizHistory = {
  /** Keeps a quiz, or nothing of it when the store is full: all keys must hold the same number of items. */
  saveQuizDataToLocalStorage(
    { exam_date, exam_score, exam_type }: FinishedQuiz,
    { questions, answers, solutions }: QuizResult,
  ): void {
    const items: Record<Key, string> = {
      quiz_exam_date: localTime.getTimeByCountry(exam_date, 'd/m/Y'),
      quiz_exam_score: exam_score,
      quiz_exam_type: exam_type.replaceAll('&', wideAmpersand),
      quiz_exam_data: jsonItem(questions),
      quiz_exam_useranswer: jsonItem(answers.map((answer) => ({ answer }))),
      quiz_exam_correctanswer: jsonItem(
        solutions.map(({ text, titles }) => ({ answer: text, correct_answers_array: titles })),
      ),
    }
    const longer = (Object.keys(ends) as Key[]).map((key) => [
      key,
      `${local.getItem(key) ?? ''}${items[key]}${ends[key]}`,
    ])
    try {
      storeTogether(Object.fromEntries(longer) as Record<Key, string>)
    } catch (error) {
      console.error('The quiz could not be added to the history', error)
    }
  },
}

/** The quizzes that were finished on this phone, oldest first. */
export function pastQuizzes(): PastQuiz[] {
  const scores = itemsOf('quiz_exam_score')
  const types = itemsOf('quiz_exam_type')
  return itemsOf('quiz_exam_date').map((date, at) => ({
    date,
    type: (types[at] ?? '').replaceAll(wideAmpersand, '&'),
    score: scores[at] ?? '',
  }))
}

/** What became of a quiz, by its position in the list; undefined when that is damaged. */
export function pastResult(position: number): QuizResult | undefined {
  const questions = recordsAt('quiz_exam_data', position)
  const answers = recordsAt('quiz_exam_useranswer', position)
  const solutions = recordsAt('quiz_exam_correctanswer', position)
  if (!questions || !answers || !solutions) return undefined
  return {
    questions,
    answers: answers.map(({ answer }) => String(answer)),
    solutions: solutions.map(storedSolution),
  }
}

/** JSON without the sign that ends an item. */
function jsonItem(value: unknown): string {
  return JSON.stringify(value).replaceAll('&*', '\\u0026*')
}

function itemsOf(key: Key): string[] {
  return (local.getItem(key) ?? '').split(ends[key]).slice(0, -1)
}

function recordsAt(key: Key, position: number): Record<string, unknown>[] | undefined {
  const records = readJson(itemsOf(key)[position])
  return Array.isArray(records) ? records.filter(isRecord) : undefined
}

/** Older versions have kept only the text. */
function storedSolution({ answer, correct_answers_array: titles }: Record<string, unknown>): Solution {
  const text = typeof answer === 'string' ? answer : ''
  return { text, titles: Array.isArray(titles) ? titles.map(String) : text ? [text] : [] }
}
