import { html, type TemplateResult } from 'lit-html'
import { Form, TextField, type Item, type Panel } from '../screen/index.ts'
import { openPage } from '../shell/page.ts'
import { AccordionLayout } from '../ui/accordion.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { isSolved, readable, scoreOf, type QuizResult } from './result.ts'

/**
 * Opens what became of a quiz: the score, and under it each question that was answered. `review` opens one of them, from 0
 * on.
 */
export function openSummary(result: QuizResult, review: (question: number) => void): Panel {
  return openPage({
    title: 'Summary',
    cls: 'quiz_summary',
    dockedItems: [{ xtype: 'component', cls: 'quiz_score', content: `${scoreOf(result)} correct!` }],
    items: [new AccordionLayout({ items: result.answers.map((_, at) => section(result, at, review)) })],
  })
}

/** Opens one question of a quiz that has ended. */
export function openReview(result: QuizResult, question: number): Panel {
  const { quiz_title, quiz_type = '' } = result.questions[question] ?? {}
  const { answer, solution, reason } = textsOf(result, question)
  return openPage({
    title: `Question ${question + 1}`,
    items: [
      new Form({
        cls: 'quiz_question',
        items: [
          { xtype: 'component', content: questionHead(result.type ?? quiz_type, quiz_title) },
          { xtype: 'component', content: html`<h2>Answers</h2>` },
          textArea('Correct', solution),
          textArea('Selection', answer),
          textArea('Reason', reason),
        ],
      }),
    ],
  })
}

/** The type of a question and its text, in the quiz and afterwards. */
export function questionHead(type: string, title: string | undefined): TemplateResult {
  return html`<p class="quiz_type">${type}</p>
    <h2>Question</h2>
    <div class="quiz_text">${ownerHtml(title)}</div>`
}

function section(result: QuizResult, question: number, review: (question: number) => void): Item {
  const { answer, solution, reason } = textsOf(result, question)
  const content = html`
    <b>Question:</b>
    <div>${ownerHtml(result.questions[question]?.quiz_title)}</div>
    <b>User Answer:</b>
    <div>${answer}</div>
    <b>Correct Answer:</b>
    <div>${solution}</div>
    <b>Reason:</b>
    <div>${reason}</div>
  `
  return {
    title: `Question ${question + 1}\u2003${isSolved(result, question) ? '✓' : 'X'}`,
    items: [
      {
        xtype: 'button',
        ui: 'plain',
        cls: 'quiz_section',
        html: content,
        handler: () => review(question),
      },
    ],
  }
}

function textsOf({ questions, answers, solutions }: QuizResult, question: number) {
  return {
    answer: readable(answers[question]),
    solution: readable(solutions[question]?.text),
    reason: readable(questions[question]?.quiz_explination || '-'),
  }
}

function textArea(label: string, value: string): TextField {
  return new TextField({ name: label, label, value, type: 'multiline', readOnly: true })
}
