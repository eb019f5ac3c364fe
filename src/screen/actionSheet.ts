import type { AnimationOption } from './animation.ts'
import { Button, type ButtonConfig } from './button.ts'
import { classes } from './classes.ts'
import { Panel, type PanelConfig } from './panel.ts'
import './controls.css'

export interface SheetButton extends Omit<ButtonConfig, 'handler'> {
  text: string
  /** Leaves the sheet open when tapped. */
  stay?: boolean | undefined
  handler?: ((sheet: ActionSheet) => void) | undefined
}

interface ActionSheetConfig extends PanelConfig {
  buttons?: readonly SheetButton[] | undefined
}

/** Buttons that rise from the bottom, below what else it holds. A tap on one closes the sheet, then runs its handler. */
export class ActionSheet extends Panel {
  constructor(config: ActionSheetConfig) {
    super({
      destroyOnHide: true,
      label: config.buttons?.map(({ text }) => text).join(', '),
      ...config,
      cls: `${classes.actionSheet} ${config.cls ?? ''}`,
      bodyCls: `${classes.actionSheetBody} ${config.bodyCls ?? ''}`,
      floating: true,
      modal: true,
    })
    for (const { handler, stay, ...button } of config.buttons ?? []) {
      const tapped = () => {
        if (!stay) this.hide()
        handler?.(this)
      }
      this.add(new Button({ ui: 'plain', ...button, handler: tapped }))
    }
  }

  override show(option: AnimationOption = { type: 'slide', direction: 'up' }): this {
    return super.show(option)
  }

  override hide(option: AnimationOption = { type: 'slide', direction: 'down' }): this {
    return super.hide(option)
  }
}
