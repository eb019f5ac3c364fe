import { html, nothing } from 'lit-html'
import type { AnimationOption } from './animation.ts'
import { classes } from './classes.ts'
import { Component } from './component.ts'
import type { Item } from './create.ts'
import { Panel, type PanelConfig } from './panel.ts'

export interface TabPanelConfig extends PanelConfig {
  tabBar?: { cls?: string; height?: number }
  cardSwitchAnimation?: AnimationOption
}

/** The button of one card on the tab bar. */
export class TabButton extends Component {
  readonly card: Component
  private badge = ''

  constructor(card: Component, onTap: () => void) {
    super({}, 'button')
    this.card = card
    this.shown = true
    this.addCls(classes.tab)
    this.el.setAttribute('type', 'button')
    this.el.setAttribute('role', 'tab')
    this.el.addEventListener('click', onTap)
    this.draw()
  }

  /** An empty text hides the badge. */
  setBadge(text: string): void {
    this.badge = text
    this.draw()
  }

  setActive(active: boolean): void {
    this.el.classList.toggle(classes.tabActive, active)
    this.el.setAttribute('aria-selected', String(active))
  }

  draw(): void {
    const { iconCls, title } = this.card.config as PanelConfig
    // Screen readers need it in apps that hide the labels.
    this.el.setAttribute('aria-label', `${title ?? ''} ${this.badge}`.trim())
    this.setContent(html`
      <span class="${classes.tabIcon} ${classes.iconMask} ${iconCls ?? ''}"></span>
      <span class=${classes.tabLabel}>${title ?? ''}</span>
      ${this.badge ? html`<span class=${classes.badge}>${this.badge}</span>` : nothing}
    `)
  }
}

/**
 * Cards with a bar of buttons. One switch fires, in this order: *beforecardswitch* (panel, new card, old card, position,
 * animated), where false refuses and leaves everything as it was; the old card's *beforehide* and *hide*; the new card's
 * *beforeshow*, *show* and *activate*; *cardswitch* (panel, new card, old card, position). Choosing the active card
 * again fires *reselect* (panel, card) only.
 */
export class TabPanel extends Panel {
  declare readonly config: TabPanelConfig
  readonly tabBar: Component
  private tabs: TabButton[] = []

  constructor(config: TabPanelConfig) {
    super({ ...config, layout: 'card', items: [] })
    this.addCls(classes.tabPanel)
    this.body.setAttribute('role', 'main')
    this.tabBar = this.addDocked({
      xtype: 'component',
      dock: 'bottom',
      cls: `${classes.toolbarDark} ${classes.tabBar} ${config.tabBar?.cls ?? ''}`,
      height: config.tabBar?.height,
    })
    this.tabBar.el.setAttribute('role', 'tablist')
    for (const item of config.items ?? []) this.add(item)
  }

  override insert(position: number, item: Item): Component {
    const card = super.insert(position, item)
    card.el.setAttribute('role', 'tabpanel')
    card.el.setAttribute('aria-label', (card.config as PanelConfig).title ?? '')
    const tab = new TabButton(card, () => this.setActiveItem(card, this.config.cardSwitchAnimation))
    tab.parent = this.tabBar
    this.tabBar.el.insertBefore(tab.el, this.tabs[position]?.el ?? null)
    this.tabs.splice(position, 0, tab)
    tab.setActive(card === this.activeItem)
    if (card.config.hidden) tab.hide()
    return card
  }

  override remove(child: Component, destroy = true): void {
    this.tabOf(child)?.destroy()
    this.tabs = this.tabs.filter((tab) => tab.card !== child)
    super.remove(child, destroy)
  }

  override setCovered(isCovered: boolean, isBarFree: boolean): void {
    for (const part of this.el.children) {
      part.toggleAttribute('inert', isCovered && !(isBarFree && part === this.tabBar.el))
    }
  }

  /** The bar button of a card. */
  tabOf(card: Component | undefined): TabButton | undefined {
    return this.tabs.find((tab) => tab.card === card)
  }

  /** Switches to a card, which is given by its position, by itself or by its id. */
  override setActiveItem(item: Component | number | string, animation: AnimationOption = false): boolean {
    const card =
      typeof item === 'string'
        ? this.items.find((one) => one.id === item || one.itemId === item)
        : typeof item === 'number'
          ? this.items[item]
          : item
    const old = this.activeItem
    if (card && card === old) this.fire('reselect', this, card)
    if (!card || card === old || !this.items.includes(card)) return false
    const position = this.items.indexOf(card)
    if (!this.fire('beforecardswitch', this, card, old, position, Boolean(animation))) return false
    this.tabOf(old)?.setActive(false)
    this.tabOf(card)?.setActive(true)
    super.setActiveItem(card, animation)
    this.fire('cardswitch', this, card, old, position)
    return true
  }
}
