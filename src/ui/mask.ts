import { html, nothing } from 'lit-html'
import { state } from '../core/state.ts'
import { classes } from '../screen/classes.ts'
import { pageMask } from '../screen/pageMask.ts'

export interface LoadingOptions {
  /** The text below the spinner. */
  msg?: string | undefined
  /** A class for the box that holds the spinner and the text. */
  msgCls?: string | undefined
  /** A class for the mask around that box. */
  cls?: string | undefined
}

/** What `mask.show` gives. The page has one mask, so hiding it hides whatever is there. */
export class LoadingMask {
  readonly options: LoadingOptions

  constructor(options: LoadingOptions) {
    this.options = options
  }

  show(): void {
    const { msg, msgCls = '', cls } = this.options
    const box = html`<div class="${classes.loading} ${msgCls}" role="status" aria-label="Loading">
      <span class="x-spinner"></span>${msg ? html`<span>${msg}</span>` : nothing}
    </div>`
    pageMask.show(box, cls)
  }

  hide(): void {
    pageMask.hide()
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

/** Older names of the same. */
export const globalMasks = {
  LoadMask(options?: LoadingOptions): LoadingMask | undefined {
    return mask.show(options)
  },

  HideMask(): LoadingMask | undefined {
    return mask.hide()
  },
}
