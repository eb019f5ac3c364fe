import type { AnimationOption } from './animation.ts'
import { classes } from './classes.ts'
import type { Component } from './component.ts'
import type { Item } from './create.ts'
import { Panel, type PanelConfig } from './panel.ts'
import './controls.css'

interface CarouselConfig extends PanelConfig {
  /** A dot for each page; the default. */
  indicator?: boolean | undefined
  /** The look of the dots: light ones stand on dark pictures. */
  ui?: 'light' | 'dark' | undefined
}

/** A finger that moves further than this turns the page or scrolls; it doesn't tap. */
const tapTolerance = 8
const settleTime = 220
/** As many fit on the narrowest phone. Of more pages, those around the one on screen have a dot. */
const mostDots = 15

interface Drag {
  pointer: number
  x: number
  y: number
  time: number
  /** Undecided until the finger has moved far enough. */
  isTurning: boolean
  offset: number
  neighbour?: Component | undefined
}

/**
 * Pages side by side, turned by a finger, by the arrow keys or by `setActiveItem` with a slide (either way) or a fade.
 *
 * Events: *cardswitch* (carousel, new page, old page, position); *dragstart* and *dragend* (carousel) around a turn by
 * hand; *tap* (carousel, page, position, event).
 */
export class Carousel extends Panel {
  private readonly dots = document.createElement('div')
  private drag: Drag | undefined
  private isSettling = false

  constructor(config: CarouselConfig) {
    super({ ...config, layout: 'card', items: [] })
    this.addCls(`${classes.carousel} ${config.ui === 'light' ? 'x-carousel-light' : ''}`)
    this.body.classList.add(classes.carouselBody)
    this.dots.className = 'x-carousel-dots'
    this.dots.setAttribute('aria-hidden', 'true')
    if (config.indicator !== false) this.el.append(this.dots)
    this.el.tabIndex = 0
    if (!config.floating) {
      this.el.setAttribute('role', 'group')
      this.el.setAttribute('aria-label', config.label ?? config.title ?? 'Pages')
    }
    this.el.setAttribute('aria-roledescription', 'carousel')
    for (const item of config.items ?? []) this.add(item)
    this.watchFinger()
    this.el.addEventListener('keydown', (event) => this.keyPressed(event))
  }

  /** The position of the page on screen. */
  getActiveIndex(): number {
    return this.activeItem ? this.items.indexOf(this.activeItem) : -1
  }

  next(animation: AnimationOption = 'slide'): boolean {
    return this.setActiveItem(this.getActiveIndex() + 1, animation)
  }

  previous(animation: AnimationOption = 'slide'): boolean {
    return this.setActiveItem(this.getActiveIndex() - 1, animation)
  }

  override insert(position: number, item: Item): Component {
    const page = super.insert(position, item)
    this.drawDots()
    return page
  }

  override remove(child: Component, destroy = true): void {
    const position = this.items.indexOf(child)
    const wasActive = child === this.activeItem
    super.remove(child, destroy)
    if (wasActive && !this.destroyed) this.setActiveItem(Math.min(position, this.items.length - 1))
    this.drawDots()
  }

  override setActiveItem(item: Component | number, animation?: AnimationOption): boolean {
    const old = this.activeItem
    if (!super.setActiveItem(item, animation)) return false
    this.drawDots()
    this.fire('cardswitch', this, this.activeItem, old, this.getActiveIndex())
    return true
  }

  private drawDots(): void {
    const { length } = this.items
    const active = this.getActiveIndex()
    const count = Math.min(length, mostDots)
    const first = Math.max(0, Math.min(active - Math.floor(count / 2), length - count))
    this.dots.hidden = length < 2
    this.dots.replaceChildren(
      ...Array.from({ length: count }, (_, position) => {
        const dot = document.createElement('span')
        dot.classList.toggle('x-carousel-dot-active', first + position === active)
        return dot
      }),
    )
  }

  private watchFinger(): void {
    const { body } = this
    body.addEventListener('pointerdown', (event) => {
      const isBusy = this.isSettling || (this.activeItem?.el.getAnimations?.().length ?? 0) > 0
      if (!event.isPrimary || event.button !== 0 || isBusy) return
      const { pointerId: pointer, clientX: x, clientY: y, timeStamp: time } = event
      this.drag = { pointer, x, y, time, isTurning: false, offset: 0 }
    })
    body.addEventListener('pointermove', (event) => {
      if (event.pointerId === this.drag?.pointer) this.moved(this.drag, event)
    })
    for (const end of ['pointerup', 'pointercancel'] as const) {
      body.addEventListener(end, (event) => {
        const { drag } = this
        if (event.pointerId !== drag?.pointer) return
        this.drag = undefined
        if (drag.isTurning) this.released(drag, event)
      })
    }
    // Pictures would be dragged out of the page by a mouse.
    body.addEventListener('dragstart', (event) => event.preventDefault())
    // The click at the end of a turn is meant for nothing on the page.
    const swallow = (event: Event) => {
      if (!this.isSettling) return
      event.preventDefault()
      event.stopPropagation()
    }
    body.addEventListener('click', swallow, { capture: true })
    body.addEventListener('click', (event) => {
      if (this.activeItem) this.fire('tap', this, this.activeItem, this.getActiveIndex(), event)
    })
  }

  private moved(drag: Drag, event: PointerEvent): void {
    const offset = event.clientX - drag.x
    if (!drag.isTurning) {
      if (Math.abs(event.clientY - drag.y) > Math.max(tapTolerance, Math.abs(offset))) this.drag = undefined
      if (!this.drag || Math.abs(offset) <= tapTolerance) return
      drag.isTurning = true
      this.body.setPointerCapture?.(drag.pointer)
      this.fire('dragstart', this)
    }
    const neighbour = this.items[this.getActiveIndex() + (offset < 0 ? 1 : -1)]
    if (neighbour !== drag.neighbour) {
      this.putAway(drag.neighbour)
      drag.neighbour = neighbour
      if (neighbour) this.layOut(neighbour)
    }
    // Beyond the last page it gives way a little.
    drag.offset = neighbour ? offset : offset / 3
    this.moveTo(drag, drag.offset)
  }

  private released(drag: Drag, event: PointerEvent): void {
    const { neighbour, offset } = drag
    const width = this.body.clientWidth
    const isQuick = Math.abs(offset) / Math.max(1, event.timeStamp - drag.time) > 0.4
    const turns = neighbour && event.type === 'pointerup' && (Math.abs(offset) > width / 3 || isQuick)
    this.isSettling = true
    for (const page of [this.activeItem, neighbour]) {
      if (page) page.el.style.transition = `transform ${settleTime}ms ease-out`
    }
    this.moveTo(drag, turns ? Math.sign(offset) * width : 0)
    setTimeout(() => {
      this.isSettling = false
      if (this.destroyed) return
      for (const page of [this.activeItem, neighbour]) {
        page?.el.style.removeProperty('transition')
        page?.el.style.removeProperty('transform')
      }
      if (turns) this.setActiveItem(neighbour)
      else this.putAway(neighbour)
      this.fire('dragend', this)
    }, settleTime)
  }

  private moveTo({ neighbour }: Drag, offset: number): void {
    if (this.activeItem) this.activeItem.el.style.transform = `translateX(${offset}px)`
    if (!neighbour) return
    const side = this.items.indexOf(neighbour) > this.getActiveIndex() ? 1 : -1
    neighbour.el.style.transform = `translateX(calc(${side * 100}% + ${offset}px))`
  }

  /** Shows a page beside the active one, before it is known whether it will be the next. */
  private layOut(page: Component): void {
    if (page.el.parentElement !== this.body) this.body.append(page.el)
    page.markRendered()
    page.el.classList.remove(classes.hidden)
  }

  private putAway(page: Component | undefined): void {
    if (!page || page === this.activeItem) return
    page.el.classList.add(classes.hidden)
    page.el.style.removeProperty('transform')
  }

  private keyPressed(event: KeyboardEvent): void {
    if (event.target !== this.el) return
    if (event.key === 'ArrowRight') this.next()
    else if (event.key === 'ArrowLeft') this.previous()
    else if (event.key === 'Enter' && this.activeItem) {
      this.fire('tap', this, this.activeItem, this.getActiveIndex(), event)
    } else return
    event.preventDefault()
  }
}
