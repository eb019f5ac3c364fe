import type { Item } from '../screen/index.ts'
import { Form, TextField, type TextFieldConfig } from '../screen/fields.ts'
import { makeRoomForTyping } from '../shell/typing.ts'
import './composers.css'

interface ComposerOptions {
  title: string
  /** The fields, and what else it shows, from top to bottom. */
  items: Item[]
  send: () => void
  cancel: () => void
}

/** A small editor over the page, for a message that "Send" sends. A tap beside it doesn't lose what was typed. */
export class ComposerBox extends Form {
  private readonly onCancel: () => void

  constructor({ title, items, send, cancel }: ComposerOptions) {
    super({
      title,
      cls: 'composer_box',
      floating: true,
      modal: true,
      hideOnMaskTap: false,
      scroll: true,
      width: 300,
      items,
      dockedItems: [
        {
          xtype: 'toolbar',
          ui: 'light',
          cls: 'header_bar_standard',
          title,
          items: [
            { xtype: 'button', text: 'Cancel', cls: 'button', handler: cancel },
            { xtype: 'spacer' },
            { xtype: 'button', text: 'Send', cls: 'button saveButton', handler: send },
          ],
        },
      ],
    })
    this.onCancel = cancel
    makeRoomForTyping(this)
  }

  override cancel(): void {
    this.onCancel()
  }
}

/** The text of a message: six lines high. */
export function messageField(config: TextFieldConfig): TextField {
  const field = new TextField({ ...config, type: 'multiline' })
  field.control.setAttribute('rows', '6')
  return field
}
