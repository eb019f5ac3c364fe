import { html, render } from 'lit-html'
import type { SelectOption } from '../../screen/fields.ts'
import { RecordSelect } from './recordSelect.ts'
import './fields.css'

/** One of several options, which lie side by side as tiles. */
export class TilesField extends RecordSelect {
  override setValue(value: string | number | null): void {
    super.setValue(value)
    this.drawTiles()
  }

  override focus(): void {
    this.tiles().querySelector<HTMLElement>('.selected')?.focus()
  }

  drawTiles(): void {
    const chosen = this.getValue()
    const tile = ({ value, text }: SelectOption) =>
      html`<button
        type="button"
        class=${value === chosen ? 'selected' : ''}
        aria-pressed=${value === chosen}
        @click=${() => this.choose(value)}
      >
        ${text}
      </button>`
    render(this.options.map(tile), this.tiles())
  }

  private choose(value: string | number): void {
    this.setValue(value)
    this.changed()
  }

  /** The element around the tiles, which is asked for while the field is being made, too. */
  private tiles(): HTMLElement {
    const found = this.el.querySelector<HTMLElement>('.tile_container')
    if (found) return found
    const tiles = document.createElement('div')
    tiles.className = `tile_container _${this.id}`
    tiles.setAttribute('role', 'group')
    tiles.setAttribute('aria-labelledby', `${this.id}-label`)
    this.control.after(tiles)
    this.addCls('form_tiles')
    this.el.querySelector('.x-field-label')?.classList.add('form_tile_heading')
    return tiles
  }
}
