import { recordsIn } from '../core/isRecord.ts'
import { stringTools, type SentText } from '../core/tools/string.ts'

/** A question as the service sends it. The history keeps it with whatever else it has. */
export interface QuizQuestion {
  /** HTML of the owner. */
  quiz_title?: string
  quiz_explination?: string
  quiz_type?: string
  answers?: QuizAnswer[]
}

interface QuizAnswer {
  answer_title?: SentText
  /** "true" for a right one. */
  answer_correct?: unknown
}

/** The right answers of a question. */
export interface Solution {
  titles: string[]
  /** As people read it. */
  text: string
}

/** A quiz that has ended. */
export interface QuizResult {
  questions: QuizQuestion[]
  /** What was chosen, in the order of the questions; the last ones are missing when the time ran out. */
  answers: string[]
  solutions: Solution[]
  /** The type that the quiz was started with; in the history each question tells its own. */
  type?: string
}

/** What can be answered. The title is also the identity of an answer: the service may send those of digits as numbers. */
export function answersTo({ answers }: QuizQuestion): { title: string; isRight: boolean }[] {
  return recordsIn<QuizAnswer>(answers).map(({ answer_title, answer_correct }) => ({
    title: String(answer_title ?? ''),
    isRight: String(answer_correct) === 'true',
  }))
}

export function solutionOf(question: QuizQuestion): Solution {
  const right = answersTo(question).filter(({ isRight }) => isRight)
  const titles = right.map(({ title }) => title)
  return { titles, text: titles.join(' / ') }
}

export function isSolved({ answers, solutions }: QuizResult, question: number): boolean {
  const answer = answers[question]
  return answer !== undefined && (solutions[question]?.titles.includes(answer) ?? false)
}

/** "66%" of all questions, those without an answer too. One without a right answer never counts. */
export function scoreOf(result: QuizResult): string {
  const { questions } = result
  const hasSolution = (question: QuizQuestion) => answersTo(question).some(({ isRight }) => isRight)
  const solved = questions.filter((question, at) => hasSolution(question) && isSolved(result, at))
  return `${Math.floor((100 * solved.length) / questions.length || 0)}%`
}

/** An answer's title without its character codes. */
export function readable(title: unknown): string {
  return stringTools.decodeSpecialHtml(String(title))
}
