import { html, nothing, render, type TemplateResult } from 'lit-html'
import { state } from '../core/state.ts'
import { classes } from '../screen/classes.ts'
import type { Panel } from '../screen/panel.ts'
import { pageMask } from '../screen/pageMask.ts'

export interface LoadingOptions {
  /** The text below the spinner. */
  msg?: string | undefined
  /** A class for the box that holds the spinner and the text. */
  msgCls?: string | undefined
  /** A class for the mask around that box. */
  cls?: string | undefined
}

/** What `mask.show` gives. The page has one mask: a box that has opened meanwhile gets it when this is hidden. */
class LoadingMask {
  readonly options: LoadingOptions

  constructor(options: LoadingOptions) {
    this.options = options
  }

  show(): void {
    pageMask.show(loadingBox(this.options), this.options.cls)
  }

  hide(): void {
    pageMask.giveBack()
  }
}

/** The loading mask over the whole page. */
export const mask = {
  /** Nothing happens before there is a page. */
  show(options: LoadingOptions = {}): LoadingMask | undefined {
    if (!document.body) return undefined
    const loading = new LoadingMask(options)
    state.app.mask = loading
    loading.show()
    return loading
  },

  hide(): LoadingMask | undefined {
    const loading = state.app.mask
    if (!document.body || !(loading instanceof LoadingMask)) return undefined
    loading.hide()
    return loading
  },
}

/**
 * Covers one panel while it loads, and leaves the rest of the page free. Gives the function that uncovers it.
 *
 *     const uncover = maskElement(panel, { msg: 'Starting' })
 *     await start()
 *     uncover()
 */
export function maskElement({ el }: Pick<Panel, 'el'>, options: LoadingOptions = {}): () => void {
  const cover = document.createElement('div')
  cover.className = `${classes.mask} x-mask-message x-mask-part ${options.cls ?? ''}`
  render(loadingBox(options), cover)
  el.append(cover)
  return () => cover.remove()
}

function loadingBox({ msg, msgCls = '' }: LoadingOptions): TemplateResult {
  return html`<div class="${classes.loading} ${msgCls}" role="status" aria-label="Loading">
    <span class="x-spinner"></span>${msg ? html`<span>${msg}</span>` : nothing}
  </div>`
}
