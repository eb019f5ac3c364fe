import { html } from 'lit-html'
import { whenIdle } from '../core/idle.ts'
import { person } from '../core/person.ts'
import { request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { englishMonths } from '../core/tools/englishMonths.ts'
import { wait } from '../core/wait.ts'
import { Component, Form, Panel, TextField, type Item } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { TabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { makeRoomForTyping } from '../shell/typing.ts'
import { alerts } from '../ui/alerts.ts'
import { dates } from '../ui/dates.ts'
import { dayText } from '../ui/dateFields.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { loadSanitiser } from '../ui/ownerHtml.ts'
import { stateView } from '../ui/stateView.ts'
import { submitButton } from '../ui/submitButton.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { drawExchange, drawRating } from './drawExchange.ts'
import { history, type Exchange } from './history.ts'
import { analyticsAddress, analyticsQuery, hasChart, readAnswer, userKey } from './service.ts'
import type { ChartAnswer } from './types.ts'
import { renewMonth, variables } from './variables.ts'

const shownAtMost = 20
/** Time in ms in which a second tap on "Send" is one by mistake. The field may be empty again by then. */
const doubleTapTime = 500
const failure = 'Oops, something went wrong!'

/** A conversation with the analytics service: questions at the right, answers at the left. */
export class ChatScreen extends TabScreen {
  /** The one that was shown last. */
  static last: ChatScreen | undefined

  private readonly board = new Component({ cls: 'response_board' })
  private readonly rating = new Component({ cls: 'chart_rating', hidden: true })
  private readonly field = new TextField({
    name: 'command',
    cls: 'chart_command',
    placeholder: 'Type your questions here',
  })
  private readonly conversation = new Panel({
    cls: 'chart_chat',
    scroll: true,
    items: [this.board, this.rating],
    dockedItems: [this.questionBar()],
  })

  constructor(title: string, options: TabScreenOptions) {
    super('chart', 'Chart', title, options)
    makeRoomForTyping(this.conversation)
    ChatScreen.last ??= this
  }

  /** Everybody has questions of their own. One that is typed and not sent goes with who has left. */
  static followUser(hasLeft: boolean): void {
    const screens = Object.values(state.widgets).filter((widget) => widget instanceof ChatScreen)
    for (const screen of screens) {
      if (hasLeft) screen.field.setValue('')
      screen.draw()
    }
  }

  override body(): Item {
    return this.conversation
  }

  override onShow(): void {
    ChatScreen.last = this
    variables.response_panel = this.panel
    this.draw()
  }

  /** Puts a question into the field, for the user to send. */
  propose(question: string): void {
    this.field.setValue(question)
    // The tab may have stayed behind a login.
    if (this.panel.isVisible()) this.field.focus()
  }

  async send(): Promise<void> {
    renewMonth()
    const { start_date_chart: start, end_date_chart: end } = variables
    if (!start) {
      alerts.alert('Warning!', 'Please select date range.')
      return
    }
    const question = this.field.getValue()
    if (!question && history.read().length === 0) return
    const asked = { question, start: dayText(start), end: dayText(end), time: timeText(new Date()) }
    const query = {
      appcode: settings.appcode,
      startdate: asked.start,
      enddate: asked.end,
      command: question,
      key: userKey(),
    }
    this.field.blur()
    const answering = waitingRequest(analyticsAddress('getdata'), analyticsQuery(query), '')
    const reply = await person.ifStillHere(answering)
    if (!reply) return
    if (reply.ended !== 'answer') {
      alerts.alert(failure, 'The server took too long to respond. Please try again.')
      return
    }
    const answer = readAnswer(reply.text)
    if (!answer || isRefusal(answer)) {
      const excuse = "we'll investigate why this happened. Please try again later."
      alerts.alert(failure, `Your question has come back with a blank response, ${excuse}`)
      return
    }
    this.field.setValue('')
    this.take({ ...asked, reply: reply.text })
  }

  /** Shows the last exchanges. */
  draw(): void {
    const all = history.read()
    const first = Math.max(0, all.length - shownAtMost)
    const shown = all.slice(first)
    const drawn = shown.map((one, at) => drawExchange(one, () => void openReport(first + at)))
    const isEmpty = all.length === 0
    this.board.setContent(isEmpty ? stateView('empty', { text: 'No questions yet' }) : html`${drawn}`)
    this.rating.hide()
    const answers = shown.map(({ reply }) => readAnswer(reply))
    variables.chat_lastMessageID = answers.at(-1)?.id || variables.chat_lastMessageID
    if (answers.some((answer) => answer && hasChart(answer))) whenIdle(fetchReport)
    if (all.length > 1) this.scrollToEnd()
  }

  /** Tells the service what the user thinks of the newest answer. */
  async rate(isGood: boolean): Promise<void> {
    const key = userSession.getUserId() ?? ''
    const query = { id: variables.chat_lastMessageID, feedback: isGood ? 1 : 0, key }
    const reply = await request(analyticsAddress('userfeedback'), analyticsQuery(query))
    if (reply.ended === 'answer') this.rating.setContent('Thank you for your feedback.')
  }

  private take(exchange: Exchange): void {
    history.add(exchange)
    this.draw()
    this.rating.setContent(drawRating((isGood) => void this.rate(isGood)))
    this.rating.show()
    this.scrollToEnd()
  }

  private scrollToEnd(): void {
    const scroll = () => (this.conversation.scrollPosition = this.conversation.body.scrollHeight)
    scroll()
    // Answers get their shape only then.
    loadSanitiser().then(scroll, () => {})
  }

  private questionBar(): Form {
    const bar = new Form({
      dock: 'bottom',
      cls: 'panel_command chart_bar',
      layout: 'hbox',
      items: [this.field],
    })
    const send = () => Promise.all([this.send(), wait(doubleTapTime)])
    bar.add(submitButton({ text: 'Send', form: bar, send }))
    return bar
  }
}

/** The report comes with a library for charts, which nobody needs before there is one. */
const loadReport = () => import('./report/report.ts')

function fetchReport(): void {
  loadReport().catch(() => {})
}

async function openReport(position: number): Promise<void> {
  const screen = await fetchScreen(loadReport())
  screen?.report.showChartPanel(position)
}

/** A refused user, or a question that the service could not answer. */
function isRefusal({ auth_status, introduction }: ChartAnswer): boolean {
  return auth_status !== undefined || !introduction || introduction === 'error'
}

/** "05 Mar 2026 14:30", whatever the language of the app. */
function timeText(date: Date): string {
  return `${dates.format(date, 'DD')} ${englishMonths[date.getMonth()]} ${dates.format(date, 'YYYY HH:mm')}`
}
