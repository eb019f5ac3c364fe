import { html } from 'lit-html'
import { Component } from '../screen/index.ts'

/** One step of the path, with the form or record list that it leads to. */
export interface Crumb {
  title: string
  widget: {
    /** False when it has to stay open. */
    closeFromCrumb(): boolean | void
  }
}

/** The path from the first form or record list to the one on show. A tap on a step closes all that lie above it. */
export class Breadcrumb {
  readonly path: Crumb[]
  readonly bar = new Component({ dock: 'top', cls: 'breadcrumb_bar' }, 'nav')

  /** Adds a step to a copy of the path that led here. */
  constructor(title: string, widget: Crumb['widget'], path: readonly Crumb[] = []) {
    this.path = [...path, { title, widget }]
    this.bar.el.setAttribute('aria-label', 'Path')
    this.bar.on('render', () => this.draw())
    // What is never put into a page doesn't go with it, and would keep it in memory.
    if (!this.shouldDraw()) this.bar.destroy()
  }

  /** A path of one step says nothing. */
  shouldDraw(): boolean {
    return this.path.length > 1
  }

  renameCrumb(title: string): void {
    const last = this.path.at(-1)
    if (last) last.title = title
    this.draw()
  }

  /** Closes what lies above the step at this position, the topmost first, up to one that has to stay. */
  navigate(position: number): void {
    const above = this.path.slice(position + 1).reverse()
    above.every(({ widget }) => widget.closeFromCrumb() !== false)
  }

  private draw(): void {
    const last = this.path.length - 1
    this.bar.setContent(
      html`${this.path.map(
        ({ title }, position) =>
          html`<button
            type="button"
            class=${position === last ? 'current' : ''}
            aria-current=${position === last}
            @click=${() => this.navigate(position)}
          >
            ${title}
          </button>`,
      )}`,
    )
    this.bar.el.scrollLeft = this.bar.el.scrollWidth
  }
}
