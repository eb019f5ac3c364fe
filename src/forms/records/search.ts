import { objectTools } from '../../core/tools/object.ts'
import { Button, Toolbar } from '../../screen/index.ts'
import { endsTyping } from '../../screen/enterKey.ts'
import { TextField } from '../../screen/fields.ts'
import type { Row } from './types.ts'

/** The list is searched when nothing has been typed for so long, in ms. */
const pause = 250

/** A bar that searches rows by one of their values. */
export class Search {
  readonly bar: Toolbar
  /** Called when other rows are found; `isCancelled` after the button that ends the search. */
  private readonly onSearch: (isCancelled: boolean) => void
  private readonly path: string
  private readonly field: TextField
  private timer: ReturnType<typeof setTimeout> | undefined
  /** The rows that were searched last, and what is searched in each. */
  private searched: { rows: readonly Row[]; texts: string[] } | undefined

  constructor(path: string, tabId: string | number, onSearch: (isCancelled: boolean) => void) {
    this.path = path
    this.onSearch = onSearch
    this.field = new TextField({
      id: `search-bar-${tabId}`,
      cls: 'search-bar',
      name: 'query',
      placeholder: 'Search',
    })
    const { control } = this.field
    control.setAttribute('aria-label', 'Search')
    control.enterKeyHint = 'search'
    control.addEventListener('input', () => this.typed())
    control.addEventListener('keydown', (event) => {
      if (endsTyping(event as KeyboardEvent)) control.blur()
    })
    this.bar = new Toolbar({
      dock: 'top',
      cls: 'search-toolbar',
      ui: 'light',
      items: [
        this.field,
        { xtype: 'spacer' },
        new Button({ cls: 'cancel_button', text: 'cancel', handler: () => this.cancel() }),
      ],
    })
  }

  get isActive(): boolean {
    return this.words().length > 0
  }

  /** The rows that hold every word, in any order; all rows while there is none. */
  find(rows: readonly Row[]): readonly Row[] {
    const words = this.words()
    if (words.length === 0) return rows
    if (this.searched?.rows !== rows) {
      this.searched = { rows, texts: rows.map((row) => textOf(objectTools.getProperty(row, this.path))) }
    }
    const { texts } = this.searched
    return rows.filter((_, position) => words.every((word) => texts[position]?.includes(word)))
  }

  private words(): string[] {
    return textOf(this.field.getValue()).split(/\s+/).filter(Boolean)
  }

  private typed(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.onSearch(false), pause)
  }

  private cancel(): void {
    clearTimeout(this.timer)
    this.field.blur()
    if (!this.field.getValue()) return
    this.field.setValue('')
    this.onSearch(true)
  }
}

function textOf(value: unknown): string {
  return String(value ?? '').toLowerCase()
}
