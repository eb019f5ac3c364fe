import type { TemplateResult } from 'lit-html'
import { state } from '../core/state.ts'
import { Button, Component, letKeysScroll, List, Panel, Store, type Item } from '../screen/index.ts'
import './controls.css'
import { localiseText } from './localiseText.ts'
import { ownerHtml } from './ownerHtml.ts'

/** Markup as text must have its data escaped; a template does that by itself. */
type Markup = string | TemplateResult

export interface SheetItem {
  html: Markup
  ref?: unknown
  /** The header it stands under, in a grouped list. */
  group?: string | undefined
  /** Comes back with the record. */
  [field: string]: unknown
}

interface SheetButton {
  title: Markup
  ref: string
  onTap?: SheetCallback<SheetButton> | undefined
}

export type SheetAction =
  | { type: 'itemTap'; item: SheetItem; index: number; dataStore: Store<SheetItem> }
  | { type: 'buttonPress'; button: SheetButton }

/** False keeps the sheet open. */
type SheetCallback<Chosen> = (chosen: Chosen, action: SheetAction, sheet: ModalActionSheet) => unknown

const defaults = {
  title: null as Markup | null,
  callback: null as SheetCallback<SheetItem | SheetButton> | null,
  /** Stand first in the body. */
  items: [] as readonly Item[],
  data: null as readonly SheetItem[] | null,
  isGrouped: false,
  buttons: [] as readonly SheetButton[],
  showCancelButton: true,
  cls: '',
  /** The width of an alert, or `COMFORTABLE_MAX`. */
  width: null as string | null,
  height: null as number | null,
  destroyOnHide: true,
  show: true,
  scroll: false,
}

export type SheetOptions = { [name in keyof typeof defaults]?: (typeof defaults)[name] | undefined }

/**
 * A choice in the middle of the screen: own content, a list, and a column of buttons that ends with Cancel.
 *
 *     new ModalActionSheet({
 *       title: html`Collect or eat in?`,
 *       buttons: [{ title: html`Collect`, ref: 'collect', onTap: () => order('collect') }],
 *     })
 */
export class ModalActionSheet {
  /** The reference of the Cancel button. */
  static readonly CANCEL = 'cancel'
  /** The widest sheet that doesn't touch the sides. */
  static readonly COMFORTABLE_MAX = 'COMFORTABLE_MAX'

  options: typeof defaults
  dataStore: Store<SheetItem>
  panel: Panel | undefined
  bottomButtons: Panel | undefined

  constructor(options: SheetOptions = {}) {
    const given = Object.entries(options).filter(([, value]) => value !== undefined)
    this.options = { ...defaults, ...Object.fromEntries(given) }
    this.dataStore = new Store(this.options.data ?? [])
    if (this.options.show) this.show()
  }

  /** Builds a new panel each time. */
  show(): void {
    const { title, items, data, cls, width, height, scroll } = this.options
    this.bottomButtons = new Panel({ dock: 'bottom', items: this.buttonItems() })
    const panel = new Panel({
      cls: `vl_modalActionSheet vl-panel-floating ${height === null ? 'mas_auto_height' : ''} ${cls}`,
      floating: true,
      modal: true,
      hideOnMaskTap: false,
      width: width === ModalActionSheet.COMFORTABLE_MAX ? state.app_width - 20 : 280,
      height: height ?? undefined,
      layout: 'vbox',
      scroll,
      dockedItems: [
        ...(title ? [new Component({ cls: 'mas_title', content: markup(title) })] : []),
        this.bottomButtons,
      ],
      items: [...items, ...(data ? [this.list()] : [])],
    })
    if (title) panel.el.setAttribute('aria-label', panel.docked[0]?.el.textContent?.trim() ?? '')
    panel.cancel = () => this.cancel()
    this.panel = panel
    panel.show('pop')
    letKeysScroll(panel.body)
  }

  hide(): void {
    const { panel } = this
    panel?.hide({ type: 'pop', duration: 150, onEnd: () => this.options.destroyOnHide && panel.destroy() })
  }

  destroy(): void {
    this.panel?.destroy()
  }

  /** Replaces the buttons; Cancel is added again. */
  setButtons(buttons: readonly SheetButton[]): void {
    this.options.buttons = buttons
    this.bottomButtons?.removeAll()
    for (const item of this.buttonItems()) this.bottomButtons?.add(item)
  }

  setHeight(height: number): void {
    this.panel?.removeCls('mas_auto_height')
    this.panel?.setHeight(height)
  }

  setScollable(scroll: boolean): void {
    const { panel } = this
    this.options.scroll = scroll
    panel?.setScrollable(scroll)
    if (scroll) return
    // What had been scrolled away comes back once the scrolling has run out.
    setTimeout(() => {
      panel?.scrollToTop()
      panel?.layout()
    }, 800)
  }

  itemTapped(index: number): void {
    const item = this.dataStore.getAt(index)
    if (!item) return
    const action: SheetAction = { type: 'itemTap', item, index, dataStore: this.dataStore }
    if (this.options.callback?.(item, action, this) !== false) this.hide()
  }

  buttonPressed(button: SheetButton): void {
    const action: SheetAction = { type: 'buttonPress', button }
    const answers = [this.options.callback?.(button, action, this), button.onTap?.(button, action, this)]
    if (!answers.includes(false)) this.hide()
  }

  /** Escape and the phone's back key press Back, else Cancel. A sheet without them must be answered. */
  private cancel(): void {
    const { buttons, showCancelButton } = this.options
    const named = (name: string) => buttons.find(({ ref }) => ref === name)
    const way = named('back') ?? (showCancelButton ? cancelButton() : named(ModalActionSheet.CANCEL))
    if (way) this.buttonPressed(way)
  }

  buttonItems(): Item[] {
    const { buttons, showCancelButton } = this.options
    return [...buttons, ...(showCancelButton ? [cancelButton()] : [])].map(
      (button) =>
        new Button({
          html: markup(button.title),
          cls: `mas_button _ref_${button.ref}`,
          handler: () => this.buttonPressed(button),
        }),
    )
  }

  private list(): List<SheetItem> {
    const list = new List<SheetItem>({
      cls: 'mas_list',
      flex: 1,
      scroll: true,
      store: this.dataStore,
      row: (record) => markup(record.html),
      groupBy: this.options.isGrouped ? (record) => record.group ?? '' : undefined,
    })
    list.on('itemtap', (_: unknown, index: number) => {
      list.deselect()
      this.itemTapped(index)
    })
    return list
  }
}

function cancelButton(): SheetButton {
  const title = localiseText.getText('modal-action-sheet|button|cancel', { case: 'title' })
  return { title, ref: ModalActionSheet.CANCEL }
}

function markup(content: Markup): TemplateResult {
  return typeof content === 'string' ? ownerHtml(content) : content
}
