import { render, type TemplateResult } from 'lit-html'
import { animate, toAnimation, type AnimationOption } from './animation.ts'
import { classes } from './classes.ts'
import { Observable, type Listeners } from './events.ts'
import { noteChange } from './secondTaps.ts'
import { swallow } from './swallow.ts'
import { viewport } from './viewport.ts'

export interface ComponentConfig {
  /** The id of its element; made up when missing. */
  id?: string | undefined
  /** The name of the component inside its parent. */
  itemId?: string | undefined
  cls?: string | undefined
  /** Inline style, as text or by property. */
  style?: string | Record<string, string> | undefined
  /** What it shows, for a component without items. */
  content?: TemplateResult | string | undefined
  hidden?: boolean | undefined
  /** Lies below everything that opens, also before it. */
  ground?: boolean | undefined
  /** CSS pixels, or any CSS length. */
  width?: number | string | undefined
  height?: number | string | undefined
  /** The share of the space that a box layout has left. */
  flex?: number | undefined
  dock?: 'top' | 'bottom' | undefined
  listeners?: Listeners | undefined
  /** The tab type that a card of the main panel shows. */
  tabType?: string | undefined
}

const byId = new Map<string, Component>()
const byElement = new WeakMap<Element, Component>()
let made = 0

/**
 * A piece of the screen: an element with a life. Everything is synchronous, and `show`, `hide` and `destroy` do no harm
 * in any state: the app keeps references to panels that are long gone.
 *
 * Events: first time *render*, then *beforeshow*, *show*; *beforehide*, *hide*; *destroy*. A movement starts with its
 * event and ends later.
 */
export class Component extends Observable {
  readonly id: string
  readonly itemId: string
  readonly el: HTMLElement
  /** The description it was made from, with all that its maker put there. */
  readonly config: ComponentConfig
  parent: Component | undefined
  tabType: string | undefined
  rendered = false
  destroyed = false
  /** The component's own state; `isVisible` also asks its parents. */
  shown: boolean

  constructor(config: ComponentConfig, tag = 'div') {
    super()
    this.config = config
    this.id = config.id ?? `ext-${++made}`
    this.itemId = config.itemId ?? this.id
    this.tabType = config.tabType
    this.el = document.createElement(tag)
    this.el.id = this.id
    this.shown = false
    if (config.hidden) this.el.classList.add(classes.hidden)
    if (config.cls) this.addCls(config.cls)
    if (config.style) this.setStyle(config.style)
    if (config.width !== undefined) this.setWidth(config.width)
    if (config.height !== undefined) this.setHeight(config.height)
    if (config.flex !== undefined) this.el.style.flex = `${config.flex} 1 0`
    if (config.content !== undefined) this.setContent(config.content)
    byId.set(this.id, this)
    byElement.set(this.el, this)
    this.listen(config.listeners)
  }

  setContent(content: TemplateResult | string): void {
    render(content, this.el)
  }

  addCls(names: string): void {
    this.el.classList.add(...words(names))
  }

  removeCls(names: string): void {
    this.el.classList.remove(...words(names))
  }

  hasCls(name: string): boolean {
    return this.el.classList.contains(name)
  }

  /** Adds to the inline style; a property that is set again takes the new value. */
  setStyle(style: string | Record<string, string>): void {
    if (typeof style === 'string') {
      const before = this.el.style.cssText
      this.el.style.cssText = before ? `${before.replace(/;?\s*$/, ';')} ${style}` : style
    } else for (const [name, value] of Object.entries(style)) this.el.style.setProperty(name, value)
  }

  setWidth(width: number | string): void {
    this.el.style.width = length(width)
  }

  setHeight(height: number | string): void {
    this.el.style.height = length(height)
  }

  /** Asked before it comes on show. Whoever must keep it closed answers false, and shows it when the time has come. */
  mayShow(): boolean {
    return true
  }

  isVisible(): boolean {
    return this.shown && !this.destroyed && this.rendered && (this.parent?.isVisible() ?? true)
  }

  /** Shows the component. Without a parent it opens above what is on the page. */
  show(option?: AnimationOption): this {
    if (this.destroyed || this.shown || !this.mayShow()) return this
    if (!this.parent) viewport.open(this)
    if (!this.parent || this.parent.rendered) this.markRendered()
    this.fire('beforeshow', this)
    this.shown = true
    this.setLeaving(false)
    this.el.classList.remove(classes.hidden)
    if (this.parent) noteChange()
    else viewport.settle()
    this.onShown()
    this.fire('show', this)
    if (this.shown) animate(this.el, 'in', toAnimation(option))
    return this
  }

  hide(option?: AnimationOption): this {
    const animation = toAnimation(option)
    if (this.destroyed || !this.shown) {
      this.el.classList.add(classes.hidden)
      animation.onEnd?.()
      return this
    }
    this.fire('beforehide', this)
    this.shown = false
    if (this.parent) noteChange()
    else viewport.settle()
    this.onHidden()
    this.fire('hide', this)
    if (this.shown) return this
    this.setLeaving(true)
    animate(this.el, 'out', animation, () => {
      this.setLeaving(false)
      if (!this.shown) this.el.classList.add(classes.hidden)
    })
    return this
  }

  setHidden(hidden: boolean): void {
    if (hidden) this.hide()
    else this.show()
  }

  destroy(): void {
    if (this.destroyed) return
    if (this.shown && !this.parent) this.hide()
    // Leaving may have been its end.
    if (this.destroyed) return
    this.destroyed = true
    this.shown = false
    this.parent?.remove(this, false)
    this.el.remove()
    if (byId.get(this.id) === this) byId.delete(this.id)
    this.fire('destroy', this)
  }

  /** Something lies over all of it, or over all but the tab bar: then it takes no keys and is not read out. */
  setCovered(isCovered: boolean, _isBarFree: boolean): void {
    this.el.toggleAttribute('inert', isCovered)
  }

  /** Tells the component, once, that it has come onto the page. Parents tell their items. */
  markRendered(): void {
    if (this.rendered || this.destroyed) return
    this.rendered = true
    noteChange()
    this.fire('render', this)
  }

  /** The window or its own size has changed: those who measure do it again. */
  layout(): void {
    if (this.rendered && !this.destroyed) this.fire('resize', this)
  }

  /** Takes a child out; containers know how. */
  remove(child: Component, _destroy?: boolean): void {
    child.el.remove()
  }

  /**
   * While it still moves away it is nothing to read out. Taps end at it: they are no second answer, and were not for what is
   * below.
   */
  private setLeaving(isLeaving: boolean): void {
    if (isLeaving) this.el.setAttribute('aria-hidden', 'true')
    else this.el.removeAttribute('aria-hidden')
    const change = isLeaving ? 'addEventListener' : 'removeEventListener'
    this.el[change]('click', swallow, true)
  }

  protected onShown(): void {}
  protected onHidden(): void {}
}

/** The living component of that id. */
export function componentById(id: string): Component | undefined {
  return byId.get(id)
}

/** The component whose element this is, or the nearest one around it. */
export function componentAt(element: Element | null): Component | undefined {
  for (let at = element; at; at = at.parentElement) {
    const found = byElement.get(at)
    if (found) return found
  }
  return undefined
}

export function allComponents(): Component[] {
  return [...byId.values()]
}

function words(names: string): string[] {
  return names.split(/\s+/).filter(Boolean)
}

function length(value: number | string): string {
  return typeof value === 'number' ? `${value}px` : value
}
