import { html, nothing, render, type TemplateResult } from 'lit-html'
import { Field, type FieldConfig } from '../../screen/fields.ts'
import { cssUrl } from '../../ui/cssUrl.ts'
import './fields.css'

export interface PictureFieldConfig extends FieldConfig<string> {
  /** What the field says as long as it has no picture. */
  hint: string
  /** The id of the element that shows the picture. */
  previewId?: string | undefined
  previewCls: string
  /** Where the picture of a value can be seen; nothing for a value without one. */
  addressOf(value: string): Promise<string | undefined> | string | undefined
}

/** A button that shows a picture, or asks for one. Its value is a text. A tap fires *tap*. */
export class PictureField extends Field<string> {
  declare readonly config: PictureFieldConfig
  declare readonly control: HTMLButtonElement
  declare private held: string

  constructor(config: PictureFieldConfig) {
    const control = document.createElement('button')
    control.type = 'button'
    super(config, control, 'div')
    this.addCls('form_picture')
    control.addEventListener('click', () => void this.fire('tap', this))
    this.draw(undefined)
    this.reset()
  }

  getValue(): string {
    return this.held
  }

  setValue(value: string): void {
    this.held = value
    void this.showPicture()
  }

  reset(): void {
    this.setValue(this.initial ?? '')
  }

  /** The button is called by its label and, while it has no picture, by its hint. */
  override setLabel(label: string | TemplateResult): void {
    super.setLabel(label)
    this.control.setAttribute('aria-labelledby', `${label ? this.labelEl.id : ''} ${this.previewId()}`.trim())
  }

  private previewId(): string {
    return this.config.previewId ?? `${this.id}-preview`
  }

  private async showPicture(): Promise<void> {
    const value = this.held
    const address = await this.config.addressOf(value)
    if (value === this.held) this.draw(address)
  }

  private draw(address: string | undefined): void {
    const { previewCls, hint } = this.config
    render(
      html`<span
        id=${this.previewId()}
        class="${previewCls} ${address ? 'image_selected' : ''}"
        style=${address ? `background-image: ${cssUrl(address)}` : ''}
        >${address ? nothing : hint}</span
      >`,
      this.control,
    )
  }
}
