import { stringTools } from '../core/tools/string.ts'

/** A question as the service sends it. The history keeps it with whatever else it has. */
export interface QuizQuestion {
  /** HTML of the owner. */
  quiz_title?: string
  quiz_explination?: string
  quiz_type?: string
  answers?: QuizAnswer[]
}

/** Its title is also its identity. */
interface QuizAnswer {
  answer_title: string
  /** "true" for a right one. */
  answer_correct?: string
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

export function solutionOf({ answers }: QuizQuestion): Solution {
  const titles = (answers ?? []).filter(isRight).map(({ answer_title }) => answer_title)
  return { titles, text: titles.join(' / ') }
}

export function isSolved({ answers, solutions }: QuizResult, question: number): boolean {
  const answer = answers[question]
  return answer !== undefined && (solutions[question]?.titles.includes(answer) ?? false)
}

/** "66%" of all questions, those without an answer too. One without a right answer never counts. */
export function scoreOf(result: QuizResult): string {
  const { questions } = result
  const solved = questions.filter((question, at) => question.answers?.some(isRight) && isSolved(result, at))
  return `${Math.floor((100 * solved.length) / questions.length || 0)}%`
}

/** An answer's title without its character codes. */
export function readable(title: unknown): string {
  return stringTools.decodeSpecialHtml(String(title))
}

function isRight({ answer_correct }: QuizAnswer): boolean {
  return answer_correct === 'true'
}
