import { render, type TemplateResult } from 'lit-html'
import { toAnimation, type AnimationOption } from './animation.ts'
import { classes } from './classes.ts'
import { allComponents, Component, type ComponentConfig } from './component.ts'
import { create, type Item } from './create.ts'
import { pageMask } from './pageMask.ts'

export interface PanelConfig extends ComponentConfig {
  title?: string | undefined
  items?: Item[] | undefined
  dockedItems?: Item[] | undefined
  /**
   * fit: one child fills the body; card: one child at a time; vbox and hbox: children in a column or a row, `flex` shares
   * the space; auto: plain content.
   */
  layout?: 'auto' | 'fit' | 'card' | 'vbox' | 'hbox' | undefined
  /** Fills the window, less its bottom margin, above what was open before. */
  fullscreen?: boolean | undefined
  /** Has a size of its own, stands in the middle and above everything. */
  floating?: boolean | undefined
  /** The page is masked below a floating panel. */
  modal?: boolean | undefined
  /** A tap beside a modal panel closes it, and so does Escape; the default. */
  hideOnMaskTap?: boolean | undefined
  /** The panel is made for one showing: once it has left, it is destroyed. */
  destroyOnHide?: boolean | undefined
  scroll?: boolean | undefined
  /** Inline style of the body. */
  bodyStyle?: string | undefined
  bodyCls?: string | undefined
  /** Leaves the tab bar free below a full-screen panel. */
  bottomMargin?: number | string | undefined
  /** The icon of its tab button, when it is a card on the bar. */
  iconCls?: string | undefined
  /** What a screen reader calls it when it has no title. */
  label?: string | undefined
}

/**
 * A component with items in its body and bars docked around it.
 *
 *     const panel = new Panel({ title: 'Menu', fullscreen: true, scroll: true, items: [list] })
 *     panel.on('hide', () => list.deselect())
 *     panel.show('slide')
 *
 * Besides the events of every component: *scroll* (panel, position).
 */
export class Panel extends Component {
  declare readonly config: PanelConfig
  readonly body: HTMLElement
  items: Component[] = []
  docked: Component[] = []
  title: string | undefined
  /** The card on show, in a card layout. */
  activeItem: Component | undefined
  /** The element that had the focus before the panel opened. */
  private focusBefore: Element | null = null

  constructor(config: PanelConfig) {
    // Content goes into the body, which there is none of yet.
    super({ ...config, content: undefined })
    this.title = config.title
    this.addCls(classes.panel)
    this.body = document.createElement('div')
    this.body.className = `${classes.panelBody} x-layout-${config.layout ?? 'auto'}`
    if (config.bodyCls) this.body.classList.add(...config.bodyCls.split(/\s+/).filter(Boolean))
    if (config.bodyStyle) this.body.style.cssText = config.bodyStyle
    this.el.append(this.body)
    if (config.content !== undefined) this.setContent(config.content)
    if (config.fullscreen) {
      this.addCls(classes.fullscreen)
      if (config.title) this.nameIt('region')
    }
    if (config.floating) this.becomeFloating()
    if (config.bottomMargin !== undefined) this.setBottomMargin(config.bottomMargin)
    this.setScrollable(config.scroll ?? false)
    this.body.addEventListener('scroll', () => void this.fire('scroll', this, this.scrollPosition), {
      passive: true,
    })
    for (const item of config.dockedItems ?? []) this.addDocked(item)
    for (const item of config.items ?? []) this.add(item)
  }

  override setContent(content: TemplateResult | string): void {
    render(content, this.body)
  }

  setScrollable(scroll: boolean): void {
    this.body.classList.toggle(classes.scroller, scroll)
    if (scroll) this.body.tabIndex = 0
    else this.body.removeAttribute('tabindex')
    this.el.classList.toggle(classes.scrollerParent, scroll)
  }

  /** How far a panel that scrolls is from its top, in CSS pixels. */
  get scrollPosition(): number {
    return this.body.scrollTop
  }

  set scrollPosition(position: number) {
    this.body.scrollTop = position
  }

  scrollToTop(): void {
    this.scrollPosition = 0
  }

  setBottomMargin(margin: number | string): void {
    this.el.style.bottom = typeof margin === 'number' ? `${margin}px` : margin
  }

  add(item: Item): Component {
    return this.insert(this.items.length, item)
  }

  insert(position: number, item: Item): Component {
    const child = this.adopt(create(item))
    const next = this.items[position]
    this.items.splice(position, 0, child)
    if (this.config.layout === 'card') {
      if (this.activeItem) child.el.classList.add(classes.hidden)
      else this.activeItem = child
      child.shown = this.activeItem === child
      // Only the card on show is on the page: the others cost nothing until somebody looks at them.
      if (child.shown) this.attach(child)
      return child
    }
    child.shown = !child.el.classList.contains(classes.hidden)
    this.body.insertBefore(child.el, next?.el ?? null)
    if (this.rendered) child.markRendered()
    return child
  }

  /** Takes an item or a bar out; it lives on unless it is to be destroyed. */
  override remove(child: Component, destroy = true): void {
    this.items = this.items.filter((item) => item !== child)
    this.docked = this.docked.filter((item) => item !== child)
    if (this.activeItem === child) this.activeItem = undefined
    if (child.parent === this) child.parent = undefined
    child.el.remove()
    if (destroy) child.destroy()
  }

  removeAll(destroy = true): void {
    for (const item of [...this.items]) this.remove(item, destroy)
  }

  /** Bars are kept in order from the top edge down, and from the content to the bottom edge. */
  addDocked(item: Item, position?: number): Component {
    const bar = this.adopt(create(item))
    const side = bar.config.dock ?? 'top'
    bar.addCls(side === 'bottom' ? classes.dockedBottom : classes.dockedTop)
    bar.shown = !bar.el.classList.contains(classes.hidden)
    this.docked.splice(position ?? this.docked.length, 0, bar)
    const isBottom = (one: Component) => one.hasCls(classes.dockedBottom)
    this.el.replaceChildren(
      ...this.docked.filter((one) => !isBottom(one)).map((one) => one.el),
      this.body,
      ...this.docked.filter(isBottom).map((one) => one.el),
    )
    if (this.rendered) bar.markRendered()
    return bar
  }

  /** An item or bar by position among the items, or by id at any depth. */
  getComponent(key: string | number): Component | undefined {
    if (typeof key === 'number') return this.items[key]
    for (const child of [...this.docked, ...this.items]) {
      if (child.itemId === key || child.id === key) return child
      const inside = child instanceof Panel ? child.getComponent(key) : undefined
      if (inside) return inside
    }
    return undefined
  }

  /** Shows another card of a card layout: the old one leaves before the new one comes. */
  setActiveItem(item: Component | number, animation?: AnimationOption): boolean {
    const card = typeof item === 'number' ? this.items[item] : item
    if (!card || !this.items.includes(card)) return false
    const old = this.activeItem
    if (card === old && card.shown) return false
    this.activeItem = card
    const back = old ? this.items.indexOf(card) < this.items.indexOf(old) : false
    const moved = withDirection(animation, back ? 'right' : 'left')
    old?.hide(moved)
    this.attach(card)
    card.show(moved)
    // A button of the old card has led here: the focus goes along.
    if (old?.el.contains(document.activeElement) && card instanceof Panel) card.takeFocus()
    card.fire('activate', card)
    return true
  }

  /** Lays out a card that nobody has looked at yet, so that the first look at it is quick. */
  prepare(card: Component): void {
    // Sound and video would load and play.
    const hasMedia = card.el.querySelector('iframe, video, audio, embed, object')
    if (card.rendered || card.destroyed || hasMedia) return
    card.addCls(prepared)
    this.body.append(card.el)
    card.el.getBoundingClientRect()
  }

  /** What Escape and the phone's back key do: it closes, unless it asks for an answer. */
  cancel(): void {
    if (this.config.hideOnMaskTap !== false) this.hide()
  }

  override hide(option?: AnimationOption): this {
    // A panel that is put away before its first showing will still be shown.
    if (!this.config.destroyOnHide || !this.shown) return super.hide(option)
    const animation = toAnimation(option)
    const onEnd = () => {
      animation.onEnd?.()
      this.destroy()
    }
    return super.hide({ ...animation, onEnd })
  }

  override markRendered(): void {
    if (this.rendered || this.destroyed) return
    super.markRendered()
    for (const bar of this.docked) bar.markRendered()
    for (const item of this.items)
      if (item.el.isConnected || this.config.layout !== 'card') item.markRendered()
    if (this.config.layout === 'card') this.activeItem?.fire('activate', this.activeItem)
  }

  override layout(): void {
    super.layout()
    for (const child of [...this.docked, ...this.items]) child.layout()
  }

  override destroy(): void {
    if (this.destroyed) return
    super.destroy()
    for (const child of [...this.items, ...this.docked]) child.destroy()
  }

  protected override onShown(): void {
    if (!this.opensAbove()) return
    if (this.isModal()) {
      pageMask.showBelow(this, () => {
        if (this.config.hideOnMaskTap !== false) this.cancel()
      })
    }
    this.focusBefore = document.activeElement
    // The ground comes when nothing else is there, and measuring it for the focus would hold up its first picture.
    if (!this.config.ground && !this.el.inert) this.takeFocus()
  }

  protected override onHidden(): void {
    if (!this.opensAbove()) return
    if (this.isModal()) pageMask.leave(this)
    const { activeElement } = document
    if (!(activeElement instanceof HTMLElement) || !this.el.contains(activeElement)) return
    // The phone's keyboard goes, too.
    activeElement.blur()
    const before = this.focusBefore
    if (before instanceof HTMLElement && before.matches(`.${classes.scroller}`)) focusQuietly(before)
    else if (before instanceof HTMLElement) before.focus({ preventScroll: true })
  }

  private opensAbove(): boolean {
    return Boolean(this.config.floating || (this.config.fullscreen && !this.parent))
  }

  /** A full-screen panel with `modal` leaves the tab bar below it free, and so the page needs no mask. */
  private isModal(): boolean {
    return Boolean(this.config.modal && this.config.floating)
  }

  /** The keys that scroll work at once: they are for the element with the focus. */
  private takeFocus(): void {
    const scroller = this.config.floating ? null : this.el.querySelector<HTMLElement>(`.${classes.scroller}`)
    if (scroller) scroller.tabIndex = 0
    focusQuietly(scroller ?? this.el)
  }

  private nameIt(role: 'region' | 'dialog'): void {
    const name = this.config.label ?? this.config.title
    this.el.tabIndex = -1
    this.el.setAttribute('role', role)
    if (name) this.el.setAttribute('aria-label', name)
  }

  private becomeFloating(): void {
    this.addCls(classes.floating)
    this.nameIt('dialog')
    if (!this.config.modal) return
    this.el.addEventListener('keydown', (event) => {
      if (event.key === 'Escape') this.cancel()
      if (event.key === 'Tab' && this.el.hasAttribute('aria-modal')) keepFocusInside(this.el, event)
    })
  }

  private adopt(child: Component): Component {
    if (child.parent) child.parent.remove(child, false)
    child.parent = this
    return child
  }

  private attach(card: Component): void {
    card.removeCls(prepared)
    if (!card.el.isConnected || card.el.parentElement !== this.body) this.body.append(card.el)
    if (this.rendered) card.markRendered()
  }
}

/** Nobody has gone there: it shows no mark until the Tab key comes by. */
function focusQuietly(target: HTMLElement): void {
  target.classList.add(classes.quietFocus)
  target.addEventListener('blur', () => target.classList.remove(classes.quietFocus), { once: true })
  target.focus({ preventScroll: true })
}

/** Lays a card out without showing it. */
const prepared = 'x-prepared'

/** Every panel there is. */
export function allPanels(): Panel[] {
  return allComponents().filter((component): component is Panel => component instanceof Panel)
}

function withDirection(option: AnimationOption, direction: 'left' | 'right'): AnimationOption {
  if (typeof option === 'string') return { type: option as 'slide', direction }
  return option && typeof option === 'object' ? { direction, ...option } : option
}

function keepFocusInside(box: HTMLElement, event: KeyboardEvent): void {
  const stops = [
    ...box.querySelectorAll<HTMLElement>('button, a[href], iframe, input, select, textarea, [tabindex="0"]'),
  ].filter((one) => one.getClientRects().length > 0)
  const first = stops[0]
  const last = stops.at(-1)
  if (!first || !last) return
  const at = document.activeElement
  if (event.shiftKey ? at === first || at === box : at === last) {
    event.preventDefault()
    ;(event.shiftKey ? last : first).focus()
  }
}
