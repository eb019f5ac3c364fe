import { isRecord, recordsIn } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { settings } from '../core/settings.ts'
import { RadioField } from '../screen/choiceFields.ts'
import { Form, Toolbar, type Panel } from '../screen/index.ts'
import { closePage, openPage } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { quizHistory } from './history.ts'
import { answersTo, readable, scoreOf, solutionOf, type QuizQuestion, type QuizResult } from './result.ts'
import { openReview, openSummary, questionHead } from './summary.ts'

/** The quiz that runs, or the last one. */
export const quizState = {
  quiz_type: '',
  quiz_data: [] as QuizQuestion[],
  /** The titles of the chosen answers, in the order of the questions. */
  quiz_userAnswers: [] as string[],
  /** The titles of the right answers to each question of the last quiz, as people read them and one by one. */
  array_correctAnswers: [] as string[],
  array_correctAnswerArrays: [] as string[][],
  /** In seconds. */
  quiz_StartTime: 0,
  quiz_Timer: undefined as number | undefined,
  quiz_secondsLimitPerQuestion: 150,
}

/** The page of the running quiz: its questions take turns on it. */
let page: Panel | undefined

/**
 * A quiz from its first question to its summary. The countdown goes on when another tab or the phone's back key closes the
 * page; only the page's own back button gives the quiz up.
 */
export const quiz = {
  /** Fetches questions of a type and starts a quiz with them. */
  async showQuizForm(type: string, tabId: string, count = '5'): Promise<void> {
    quiz.stopCountdown()
    const form = { appcode: settings.appcode, Qtype: type, tab_id: tabId, numQ: count }
    const reply = await waitingRequest(`${settings.serviceURL}getQuiz.php`, { form }, '')
    const answer = reply.ended === 'answer' ? readJson(reply.text.replace(/&pound;/gi, '£')) : undefined
    // Nobody would get past a question without answers.
    const questions = recordsIn<QuizQuestion>(isRecord(answer) && answer.quiz).filter(
      (question) => answersTo(question).length > 0,
    )
    if (questions.length === 0) {
      alerts.alert('Warning.', isRecord(answer) ? 'No quiz questions.' : "Can't get quiz data.")
      return
    }
    Object.assign(quizState, {
      quiz_type: type,
      quiz_data: questions,
      quiz_userAnswers: [],
      quiz_StartTime: now(),
      quiz_Timer: window.setInterval(() => quiz.updateQuizTimer(), 1000),
    })
    openQuestions()
    quiz.createQuizForm(type, 0)
  },
  /** Shows a question of the running quiz, from 0 on. */
  createQuizForm(type: string, number: number): Form | undefined {
    const question = quizState.quiz_data[number]
    if (!page || !question) return undefined
    const form = questionForm(type, question, number)
    page.removeAll()
    page.add(form)
    page.scrollToTop()
    const [titleBar] = page.docked
    if (titleBar instanceof Toolbar) titleBar.setTitle(`Question ${number + 1}`)
    return form
  },

  /** Runs each second until the time for all questions together is over. */
  updateQuizTimer(): void {
    const limit = quizState.quiz_secondsLimitPerQuestion * quizState.quiz_data.length
    const left = Math.max(0, limit - (now() - quizState.quiz_StartTime))
    for (const clock of document.querySelectorAll('.quiz_clock')) clock.textContent = clockText(left)
    if (left > 0) return
    quiz.stopCountdown()
    alerts.alert("Time's Up", 'Quiz Finished', () => quiz.assessQuizResult())
  },

  stopCountdown(): void {
    clearInterval(quizState.quiz_Timer)
    quizState.quiz_Timer = undefined
  },

  /** Ends the quiz: keeps its result and shows it. */
  assessQuizResult(): void {
    const questions = page
    quiz.createQuizResultPanel()
    questions?.hide({ type: 'fade', duration: 500 })
  },

  /** Scores the quiz that has ended, keeps its result and opens the summary. */
  createQuizResultPanel(): Panel {
    const result = currentResult()
    quizState.array_correctAnswers = result.solutions.map(({ text }) => text)
    quizState.array_correctAnswerArrays = result.solutions.map(({ titles }) => titles)
    quizHistory.saveQuizDataToLocalStorage(
      { exam_date: new Date(), exam_score: scoreOf(result), exam_type: quizState.quiz_type },
      result,
    )
    return openSummary(result, (question) => quiz.showQuestionData(question))
  },

  /** Opens a question of the quiz that has just ended. */
  showQuestionData(question: number): void {
    openReview(currentResult(), question)
  },
}

function openQuestions(): void {
  const giveUp = () => {
    quiz.stopCountdown()
    closePage(questions)
  }
  const questions = openPage({
    // Each question puts its own title here.
    title: 'Question 1',
    back: button.createBackConfig({ preventBurgerButton: true, handler: giveUp }),
    buttons: [{ xtype: 'spacer' }, { xtype: 'component', cls: 'button quiz_clock' }],
    onClose: () => {
      if (page === questions) page = undefined
    },
  })
  page = questions
}

function questionForm(type: string, question: QuizQuestion, number: number): Form {
  const answers = new RadioField({
    name: 'answer',
    label: 'Select your answer:',
    options: answersTo(question).map(({ title }) => ({ value: title, text: readable(title) })),
  })
  const isLast = number === quizState.quiz_data.length - 1
  const next = button.createConfig({
    text: isLast ? 'End Quiz' : 'Next Question',
    handler: () => answered(answers.getValue(), number, isLast),
  })
  return new Form({
    // The first one slides in with its page.
    cls: number > 0 ? 'quiz_question quiz_next' : 'quiz_question',
    items: [{ xtype: 'component', content: questionHead(type, question.quiz_title) }, answers, next],
  })
}

function answered(answer: string | number | null, number: number, isLast: boolean): void {
  if (answer === null) {
    alerts.alert('Could not continue', 'Please select a answer.')
    return
  }
  quizState.quiz_userAnswers.push(String(answer))
  if (!isLast) {
    quiz.createQuizForm(quizState.quiz_type, number + 1)
    return
  }
  quiz.stopCountdown()
  alerts.alert('Finished', 'Quiz complete!', () => quiz.assessQuizResult())
}

function currentResult(): QuizResult {
  const { quiz_type: type, quiz_data: questions, quiz_userAnswers: answers } = quizState
  return { type, questions, answers, solutions: questions.map(solutionOf) }
}

/** In whole seconds. */
function now(): number {
  return Math.floor(Date.now() / 1000)
}

/** "0:12:29" */
function clockText(seconds: number): string {
  const parts = [Math.floor(seconds / 60) % 60, seconds % 60].map((part) => String(part).padStart(2, '0'))
  return [Math.floor(seconds / 3600), ...parts].join(':')
}
