import { html, nothing, type TemplateResult } from 'lit-html'
import { Button, type ButtonConfig } from './button.ts'
import { classes } from './classes.ts'
import { Component } from './component.ts'
import { endsTyping } from './enterKey.ts'
import { letKeysScroll } from './letKeysScroll.ts'
import { Panel } from './panel.ts'

export interface BoxButton {
  text: string
  /** Markup instead of a text. */
  html?: ButtonConfig['html']
  /** Its name for screen readers, when the markup has none. */
  label?: ButtonConfig['label']
  /** What the callback gets; the text when missing. */
  itemId?: string | undefined
  ui?: ButtonConfig['ui']
  cls?: string | undefined
}

/** The one input of a prompt. */
interface BoxInput {
  value?: string | undefined
  placeholder?: string | undefined
  maxLength?: number | undefined
  multiline?: boolean | undefined
  password?: boolean | undefined
  /** Opens the phone's keyboard at once. */
  focus?: boolean | undefined
}

export interface MessageBoxConfig {
  title?: string | null | undefined
  /** Plain text, or markup as a template. */
  message?: TemplateResult | string | null | undefined
  /** The buttons from left to right; OK alone when missing. */
  buttons?: readonly BoxButton[] | undefined
  input?: BoxInput | undefined
  cls?: string | undefined
  /** The class of a picture above the title. */
  iconCls?: string | undefined
  width?: number | undefined
  /** Called once the box has closed, with what a prompt's user has typed. */
  callback?: ((answer: string, text: string) => void) | undefined
}

/** A question or a message with a row of buttons. It is made for one showing. */
export class MessageBox extends Panel {
  readonly buttons: readonly BoxButton[]
  private readonly callback: MessageBoxConfig['callback']

  constructor(config: MessageBoxConfig) {
    const buttons = config.buttons ?? messageBox.okCancel.slice(-1)
    super({
      cls: `${classes.messageBox} ${config.cls ?? ''}`,
      width: config.width,
      title: config.title ?? undefined,
      floating: true,
      modal: true,
      hideOnMaskTap: false,
      destroyOnHide: true,
      items: [new Component({ cls: 'x-messagebox-text', content: boxContent(config) })],
    })
    this.buttons = buttons
    this.callback = config.callback
    this.add({
      cls: 'x-messagebox-buttons',
      items: buttons.map(
        (button) => new Button({ ...button, ui: button.ui ?? 'plain', handler: () => this.answer(button) }),
      ),
    })
    this.el.setAttribute('role', 'alertdialog')
    const text = this.items[0]?.id
    if (text) this.el.setAttribute(config.title ? 'aria-describedby' : 'aria-labelledby', text)
    this.el.addEventListener('keydown', (event) => this.keyPressed(event))
    if (config.input?.focus) this.on('show', () => this.input?.focus())
    this.on('show', () => letKeysScroll(this.items[0]?.el))
  }

  /** A button was tapped: closes the box, then calls back. */
  answer(button: BoxButton): void {
    if (!this.shown) return
    const typed = this.input?.value ?? ''
    this.hide('pop')
    this.callback?.(button.itemId ?? button.text, typed)
  }

  /** Chooses Cancel or No, or the only button. A question without one of these must be answered. */
  override cancel(): void {
    const button =
      this.buttons.find(({ itemId }) => itemId === 'cancel' || itemId === 'no') ?? onlyOne(this.buttons)
    if (button) this.answer(button)
  }

  private get input(): HTMLInputElement | HTMLTextAreaElement | null {
    return this.el.querySelector('.x-messagebox-input')
  }

  private keyPressed(event: KeyboardEvent): void {
    const isTyping = event.target === this.input && event.target instanceof HTMLInputElement
    const last = this.buttons.at(-1)
    if (!endsTyping(event) || !isTyping || !last) return
    event.preventDefault()
    this.answer(last)
  }
}

/** Opens boxes one turn later: what still runs now may take away the page's mask. */
export const messageBox = {
  /** The buttons of a prompt, in the app's language. */
  okCancel: [
    { text: 'Cancel', itemId: 'cancel' },
    { text: 'OK', itemId: 'ok' },
  ] as readonly BoxButton[],

  show(config: MessageBoxConfig): MessageBox {
    const box = new MessageBox(config)
    setTimeout(() => box.show('pop'))
    return box
  },

  /** Answers "yes" or "no". */
  confirm(
    title: string,
    message: TemplateResult | string,
    callback: (answer: string) => void,
    more?: MessageBoxConfig,
  ): MessageBox {
    const buttons = [
      { text: 'No', itemId: 'no' },
      { text: 'Yes', itemId: 'yes' },
    ]
    return messageBox.show({ title, message, buttons, callback, ...more })
  },

  /** Answers "ok" or "cancel", and the text in either case. */
  prompt(
    title: string,
    message: TemplateResult | string | null,
    callback: (answer: string, text: string) => void,
    more?: MessageBoxConfig,
  ): MessageBox {
    return messageBox.show({ title, message, buttons: messageBox.okCancel, input: {}, callback, ...more })
  },
}

function boxContent({ title, message, input, iconCls }: MessageBoxConfig): TemplateResult {
  return html`
    ${iconCls ? html`<span class="x-messagebox-icon ${iconCls}"></span>` : nothing}
    ${title ? html`<h2 class="x-messagebox-title">${title}</h2>` : nothing}
    ${message ? html`<div class="x-messagebox-message">${message}</div>` : nothing}
    ${input ? inputField(input, title ?? '') : nothing}
  `
}

function inputField(input: BoxInput, label: string): TemplateResult {
  const { value = '', placeholder = '', maxLength = -1 } = input
  const limit = maxLength < 0 ? nothing : maxLength
  if (input.multiline) {
    return html`<textarea
      class="x-messagebox-input"
      rows="3"
      aria-label=${label}
      maxlength=${limit}
      placeholder=${placeholder}
      .value=${value}
    ></textarea>`
  }
  return html`<input
    class="x-messagebox-input"
    type=${input.password ? 'password' : 'text'}
    autocomplete="off"
    autocapitalize="off"
    autocorrect="off"
    spellcheck="false"
    aria-label=${label}
    maxlength=${limit}
    placeholder=${placeholder}
    .value=${value}
  />`
}

function onlyOne<T>(all: readonly T[]): T | undefined {
  return all.length === 1 ? all[0] : undefined
}
