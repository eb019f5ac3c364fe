import { render, type TemplateResult } from 'lit-html'
import { classes } from './classes.ts'
import { Component, type ComponentConfig } from './component.ts'
import { create, isSpacer, type Item } from './create.ts'

export interface ToolbarConfig extends ComponentConfig {
  /** The title stands in the middle; it is markup when it is a picture. */
  title?: TemplateResult | string | undefined
  items?: Item[] | undefined
  ui?: 'dark' | 'light' | undefined
}

/** A bar of buttons with a title in its middle. What stands before the first spacer keeps left, the rest right. */
export class Toolbar extends Component {
  declare readonly config: ToolbarConfig
  title: TemplateResult | string
  items: Component[] = []
  private readonly titleEl = document.createElement('div')
  private readonly sides = [document.createElement('div'), document.createElement('div')] as const
  /** Made here from descriptions, so nobody else needs them after they are replaced. */
  private own: Component[] = []

  constructor(config: ToolbarConfig) {
    super(config)
    this.title = config.title ?? ''
    this.addCls(`${classes.toolbar} ${config.ui === 'light' ? classes.toolbarLight : classes.toolbarDark}`)
    this.titleEl.className = classes.toolbarTitle
    this.titleEl.setAttribute('role', 'heading')
    this.titleEl.setAttribute('aria-level', '1')
    for (const side of this.sides) side.className = 'x-toolbar-side'
    this.el.append(this.sides[0], this.titleEl, this.sides[1])
    this.setTitle(this.title)
    this.setItems(config.items ?? [])
  }

  setTitle(title: TemplateResult | string): void {
    this.title = title
    render(title, this.titleEl)
    this.el.classList.toggle('x-toolbar-untitled', title === '')
  }

  /** Replaces the items. Components that are taken out live on: their owners put them back later. */
  setItems(items: Item[]): void {
    const old = this.own
    this.items = items.map((item) => create(item))
    this.own = this.items.filter((item, position) => item !== items[position])
    const spacer = items.findIndex((item) => isSpacer(item))
    const left = spacer < 0 ? this.items : this.items.slice(0, spacer)
    this.sides[0].replaceChildren(...left.map((item) => item.el))
    this.sides[1].replaceChildren(...this.items.slice(left.length + 1).map((item) => item.el))
    for (const item of this.items) {
      item.parent = this
      item.shown = !item.el.classList.contains(classes.hidden)
      if (this.rendered) item.markRendered()
    }
    for (const item of old) item.destroy()
  }

  override markRendered(): void {
    super.markRendered()
    for (const item of this.items) item.markRendered()
  }

  override destroy(): void {
    super.destroy()
    for (const item of this.items) item.destroy()
  }
}
