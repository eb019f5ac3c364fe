import { html, type TemplateResult } from 'lit-html'
import { followReturn } from '../core/followReturn.ts'
import { person } from '../core/person.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Button, Component, Panel, TextField, type Item, type PanelConfig } from '../screen/index.ts'
import { TabScreen } from '../shell/tabScreen.ts'
import { makeRoomForTyping } from '../shell/typing.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { maskElement } from '../ui/mask.ts'
import { loadSanitiser } from '../ui/ownerHtml.ts'
import { stateView } from '../ui/stateView.ts'
import { drawMessage } from './drawMessage.ts'
import { exchange, openThread, type Thread } from './exchange.ts'
import { threads } from './threads.ts'
import type { MessageCentreMessage } from './types.ts'

/** Time in ms between an answer and the next question for new messages. */
const pollingPause = 5000
/** The same, when an answer was lost. */
const pauseAfterFailure = 30_000
/** Distance from the end of a thread, in pixels, at which it counts as read to its end. */
const endMargin = 40

/** A chat between the app's user and the business. */
export class MessageScreen extends TabScreen {
  /** Those on show. A page may lie over the card on the bar: the last one is in front. */
  static open: readonly MessageScreen[] = []

  /** The one whose card on the bar this is. */
  static ofCard(card: Component | undefined): MessageScreen | undefined {
    return card && allScreens().find(({ panel }) => panel === card)
  }

  /** What has been typed and not sent, by thread: a page is made anew each time. */
  private static readonly drafts = new Map<string, string>()
  /** What got no answer yet, and how often it stood in the thread before: it may have arrived all the same. */
  private static readonly unanswered = new Map<string, { text: string; before: number }>()
  /** What was sent last in each thread, from the tap to its end. A page that is opened meanwhile shows the text again. */
  private static readonly sending = new Map<string, { text: string; end: Promise<void> }>()

  /** Each thread is another one now. What the one before has written and not sent goes with them. */
  static followUser(hasLeft: boolean): void {
    MessageScreen.unanswered.clear()
    MessageScreen.sending.clear()
    if (hasLeft) MessageScreen.drafts.clear()
    for (const screen of allScreens()) {
      screen.isKnown = screen.hasFailed = false
      if (hasLeft) screen.clearField()
      if (!MessageScreen.open.includes(screen)) continue
      screen.draw()
      void screen.update()
    }
  }

  /** Without an answer the questions become rare: who comes back to the app, or to a connection, hears what is new. */
  private static readonly catchUp = (): void => {
    for (const screen of MessageScreen.open) {
      if (screen.hasFailed && !screen.isEditing) void screen.update({ isQuiet: true })
    }
  }

  readonly thread: Thread
  isEditing = false
  /** The service has answered: a thread without messages is empty, not just unread. */
  private isKnown = false
  private hasFailed = false
  private readonly board = new Component({ cls: 'response_board' })
  private readonly field = new TextField({
    name: 'message',
    type: 'multiline',
    placeholder: 'Send a message...',
    cls: 'message_field',
  })
  private readonly conversation: Panel
  private readonly editButton = new Button(
    button.createHeaderConfig({
      text: 'Edit',
      cls: 'btn_clear_chart_history',
      handler: () => this.setEditing(!this.isEditing),
    }),
  )
  private nextPoll: ReturnType<typeof setTimeout> | undefined

  constructor(tab: Tab, title: string, widgetID: string) {
    super('messageCentre', '', title, { tab, widgetID })
    this.thread = openThread(tab)
    this.buttons = [{ xtype: 'spacer' }, this.editButton]
    const isReadOnly = tab.no_user_reply === 'true' && !tab.crm_message
    this.conversation = new Panel({
      cls: 'tab_message_centre',
      scroll: true,
      items: [this.board],
      dockedItems: isReadOnly ? [] : [this.inputBar()],
    })
    makeRoomForTyping(this.conversation)
    this.keepEndInSight()
  }

  override body(): Item {
    return this.conversation
  }

  override panelConfig(): PanelConfig {
    return { listeners: { hide: () => this.leave() } }
  }

  override onShow(): void {
    MessageScreen.open = [...MessageScreen.open.filter((one) => one !== this), this]
    if (!this.field.getValue()) this.field.setValue(MessageScreen.drafts.get(this.thread.id) ?? '')
    this.fitField()
    this.draw()
    void this.update()
    followReturn(MessageScreen.catchUp)
  }

  /**
   * Sends a text, or asks what is new. Quietly: nothing moves unless something has come. False when there is no answer;
   * who is sending is told.
   */
  async update({ text = '', isQuiet = false, isSending = false } = {}): Promise<boolean> {
    clearTimeout(this.nextPoll)
    this.nextPoll = undefined
    const cls = text || isSending ? 'message_mask' : 'message_mask message_mask_free'
    const uncover = isQuiet ? undefined : maskElement(this.conversation, { cls })
    const { unanswered } = MessageScreen
    const { id } = this.thread
    const own = text ? { text, before: this.countOwn(text) } : undefined
    if (own) unanswered.set(id, own)
    const received = await exchange(this.thread, text)
    uncover?.()
    if (received === 'left') return false
    if (received === undefined || received === 'refused') {
      // The text stays, to be sent again.
      if ((text || isSending) && received === undefined) alerts.alertConnectionError()
      this.hasFailed = true
      if (!this.isKnown) this.drawBoard()
      // A refusal would be told again each time, and a later question may have been answered since.
      if (received === undefined && !this.nextPoll) this.planPoll(pauseAfterFailure)
      return false
    }
    this.isKnown = true
    this.hasFailed = false
    // A question may have told of it before, and the user has sent the next one since.
    const arrived = own && unanswered.get(id) === own ? text : this.arrivedUnanswered()
    if (arrived) this.forget(arrived)
    if (!isQuiet || received > 0) drawThread(this.thread.id)
    this.planPoll()
    return true
  }

  /** Sends what has been typed, behind what the thread is sending already. The same text is not sent a second time. */
  async send(): Promise<void> {
    this.field.blur()
    const { id } = this.thread
    const { sending } = MessageScreen
    const text = this.field.getValue()
    const earlier = sending.get(id)
    if (text && earlier?.text === text) return
    const uncover = maskElement(this.conversation, { cls: 'message_mask' })
    const { changes } = person
    const end = Promise.resolve(earlier?.end).then(() => {
      uncover()
      return changes === person.changes ? this.sendText(text) : undefined
    })
    const own = { text, end }
    if (text) sending.set(id, own)
    await end
    if (sending.get(id) === own) sending.delete(id)
  }

  private async sendText(text: string): Promise<void> {
    const { unanswered } = MessageScreen
    const { id } = this.thread
    const doubt = unanswered.get(id)
    // What got no answer may have arrived, and only who knows the thread can tell: an older message may say the same.
    const isUnsure = doubt || this.hasFailed || !this.isKnown
    if (isUnsure && text && !(await this.update({ isSending: true }))) return
    const hasArrived = doubt?.text === text && unanswered.get(id) !== doubt
    if (!hasArrived) await this.update({ text })
  }

  /** Shows the thread as it is stored, down to its end. */
  draw(): void {
    this.drawBoard()
    this.scrollToBottom()
    // Messages with markup get their shape only then.
    loadSanitiser().then(
      () => this.scrollToBottom(),
      () => {},
    )
  }

  scrollToBottom(): void {
    this.conversation.scrollPosition = this.conversation.body.scrollHeight
  }

  /** While the user deletes messages, no others come. */
  setEditing(isEditing: boolean): void {
    this.isEditing = isEditing
    this.editButton.setText(isEditing ? 'Done' : 'Edit')
    this.board.el.classList.toggle('message_editing', isEditing)
    if (isEditing) clearTimeout(this.nextPoll)
    else this.planPoll()
  }

  /** Gives the field the height of its text. */
  fitField(): void {
    const { style } = this.field.control
    style.height = '0'
    style.height = `${this.field.control.scrollHeight}px`
  }

  /** The keyboard and a long text in the field take room from the thread: who reads its end goes on doing so. */
  private keepEndInSight(): void {
    const { body } = this.conversation
    let isAtEnd = true
    this.conversation.on('scroll', () => {
      isAtEnd = body.scrollTop + body.clientHeight > body.scrollHeight - endMargin
    })
    new ResizeObserver(() => {
      if (isAtEnd) this.scrollToBottom()
    }).observe(body)
  }

  private leave(): void {
    MessageScreen.open = MessageScreen.open.filter((one) => one !== this)
    MessageScreen.drafts.set(this.thread.id, this.field.getValue())
    this.setEditing(false)
  }

  private planPoll(pause = pollingPause): void {
    clearTimeout(this.nextPoll)
    if (this.isEditing || !MessageScreen.open.includes(this)) return
    this.nextPoll = setTimeout(() => void this.update({ isQuiet: true }), pause)
  }

  /** The text that was sent without an answer, once the service has told of it. */
  private arrivedUnanswered(): string | undefined {
    const unanswered = MessageScreen.unanswered.get(this.thread.id)
    return unanswered && this.countOwn(unanswered.text) > unanswered.before ? unanswered.text : undefined
  }

  /** The thread has the text: no page of it offers it any more. */
  private forget(text: string): void {
    const { id } = this.thread
    MessageScreen.unanswered.delete(id)
    if (MessageScreen.sending.get(id)?.text === text) MessageScreen.sending.delete(id)
    if (MessageScreen.drafts.get(id) === text) MessageScreen.drafts.delete(id)
    for (const screen of allScreens()) {
      if (screen.thread.id === id && screen.field.getValue() === text) screen.clearField()
    }
  }

  private countOwn(text: string): number {
    const { id, side } = this.thread
    const isOwn = (one: MessageCentreMessage) => one.message_body === text && one.message_type === side
    return threads.read(id).filter(isOwn).length
  }

  private drawBoard(): void {
    const remove = (message: MessageCentreMessage) => {
      threads.remove(this.thread.id, message)
      this.drawBoard()
    }
    const messages = threads.shown(this.thread.id)
    this.board.setContent(
      messages.length === 0
        ? this.nothingToRead()
        : html`${messages.map((one) => drawMessage(one, this.thread.side, remove))}`,
    )
  }

  private nothingToRead(): TemplateResult | '' {
    if (this.isKnown) return stateView('empty', { text: 'No messages yet' })
    return this.hasFailed ? stateView('failed', { retry: () => void this.update() }) : ''
  }

  private clearField(): void {
    this.field.setValue('')
    this.fitField()
  }

  private inputBar(): Panel {
    const sendButton = new Button({
      cls: 'message_send',
      ui: 'plain',
      label: 'Send',
      iconCls: 'message_send_icon',
      iconMask: true,
      handler: () => void this.send(),
    })
    this.field.el.addEventListener('input', () => this.fitField())
    return new Panel({
      dock: 'bottom',
      cls: 'panel_command message_center_input content_footer_bar_plus',
      layout: 'hbox',
      items: [this.field, sendButton],
    })
  }
}

function allScreens(): MessageScreen[] {
  return Object.values(state.widgets).filter((widget) => widget instanceof MessageScreen)
}

/** Draws a thread wherever it is open. */
export function drawThread(id: string): void {
  for (const screen of MessageScreen.open) if (screen.thread.id === id) screen.draw()
}
