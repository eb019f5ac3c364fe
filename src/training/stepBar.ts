import { Button, Panel, type Store } from '../screen/index.ts'
import { button } from '../ui/button.ts'

interface StepBarConfig {
  cls: string
  /** A class of the middle button. */
  middleCls: string
  /** The bar follows what this shows. */
  store: Store<object>
  /** Names what is on show, and is empty while that is unknown. */
  label: () => string
  /** What the middle button does, for screen readers. */
  home: string
  /** One back, to the current one, or one on. */
  onStep: (step: -1 | 0 | 1) => void
}

/** A bar below a list: back, where one is, and on. */
export function stepBar({ cls, middleCls, store, label, home, onStep }: StepBarConfig): Panel {
  const middle = new Button({ ui: 'plain', cls: `training_step_home ${middleCls}`, handler: () => onStep(0) })
  const showLabel = () => {
    middle.setText(label())
    middle.el.setAttribute('aria-label', [label(), home].filter(Boolean).join(', '))
  }
  showLabel()
  const unfollow = store.follow(showLabel)
  return new Panel({
    dock: 'bottom',
    cls: `training_step_bar ${cls}`,
    items: [
      button.createConfig({ text: 'Previous', handler: () => onStep(-1) }),
      middle,
      button.createConfig({ text: 'Next', handler: () => onStep(1) }),
    ],
    listeners: { destroy: unfollow },
  })
}
