import { Panel, Toolbar, type PanelConfig } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { coveringBackground } from './background.ts'

interface LockPageOptions extends PanelConfig {
  title: string
  /** A colour or a picture. */
  background?: unknown
  /** Runs when the user goes back. */
  onBack?: () => void
}

const slide = { type: 'slide', duration: 300 } as const

/**
 * Opens a page over the login or the introduction: the disclaimer, the registration. Its back button and the phone's lead
 * back there; `hide` closes it.
 */
export function openLockPage({ title, background, onBack, cls = '', ...content }: LockPageOptions): Panel {
  const back = () => {
    panel.hide({ ...slide, direction: 'right' })
    onBack?.()
  }
  const way = button.createBackConfig({ cls: 'white', preventBurgerButton: true, handler: back })
  const panel = new Panel({
    cls: `lockPage ${cls}`,
    floating: true,
    modal: true,
    destroyOnHide: true,
    label: title,
    style: { background: coveringBackground(background) || '#000' },
    layout: 'fit',
    items: [
      {
        cls: 'semiTransparentBackground',
        scroll: true,
        dockedItems: [new Toolbar({ cls: 'loginHeaderBar', title, items: [way] })],
        ...content,
      },
    ],
  })
  panel.cancel = back
  return panel.show({ ...slide, direction: 'left' })
}
