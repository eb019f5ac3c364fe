import { html, nothing, type TemplateResult } from 'lit-html'
import { classes } from './classes.ts'
import { Component, type ComponentConfig } from './component.ts'

export interface ButtonConfig extends ComponentConfig {
  text?: string | undefined
  /** Markup instead of a text. */
  html?: TemplateResult | string | undefined
  /** The class that gives the icon its picture. */
  iconCls?: string | undefined
  /** The icon is drawn as a mask in the button's text colour. */
  iconMask?: boolean | undefined
  iconMaskCls?: string | undefined
  ui?: 'normal' | 'round' | 'confirm' | 'plain' | undefined
  badgeText?: string | undefined
  disabled?: boolean | undefined
  /** What a screen reader says for a button without a text. */
  label?: string | undefined
  handler?: ((button: Button, event?: Event) => void) | undefined
}

/** A button. A tap fires *tap* (button, event), then runs the handler. */
export class Button extends Component {
  declare readonly config: ButtonConfig
  text: string

  constructor(config: ButtonConfig) {
    super(config, 'button')
    this.text = config.text ?? ''
    this.el.setAttribute('type', 'button')
    this.addCls(`${classes.button} x-button-${config.ui ?? 'normal'}`)
    if (config.label) this.el.setAttribute('aria-label', config.label)
    if (config.disabled) this.setDisabled(true)
    this.el.addEventListener('click', (event) => this.tap(event))
    this.draw()
  }

  /** What a tap does; callers may run it by hand. */
  tap(event?: Event): void {
    if (!this.fire('tap', this, event)) return
    this.config.handler?.(this, event)
  }

  setText(text: string): void {
    this.text = text
    this.draw()
  }

  setDisabled(disabled: boolean): void {
    ;(this.el as HTMLButtonElement).disabled = disabled
  }

  private draw(): void {
    const { iconCls, iconMask, iconMaskCls, badgeText, html: markup } = this.config
    const iconClasses = `${classes.buttonIcon} ${iconMask ? classes.iconMask : ''} ${iconMaskCls ?? ''} ${iconCls ?? ''}`
    this.setContent(html`
      ${iconCls ? html`<span class=${iconClasses}></span>` : nothing} ${markup ?? nothing}
      ${this.text ? html`<span class=${classes.buttonLabel}>${this.text}</span>` : nothing}
      ${badgeText ? html`<span class=${classes.badge}>${badgeText}</span>` : nothing}
    `)
  }
}

/** Marks the button under the finger, for as long as the finger is on it. */
export function markPressedButtons(): void {
  let pressed: Element | null = null
  const release = () => {
    pressed?.classList.remove(classes.buttonPressed)
    pressed = null
  }
  document.addEventListener('pointerdown', (event) => {
    release()
    pressed =
      event.target instanceof Element
        ? event.target.closest(`.${classes.button}:not(.${classes.buttonPressed})`)
        : null
    pressed?.classList.add(classes.buttonPressed)
  })
  for (const end of ['pointerup', 'pointercancel', 'dragstart']) document.addEventListener(end, release)
}
