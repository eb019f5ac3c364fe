import type { List } from '../../screen/index.ts'
import type { ViewDataWidget } from './recordList.ts'
import { selections } from './selections.ts'
import type { Row, RowTap } from './types.ts'

/** How long a tapped row stays marked, in ms. */
const markTime = 500

/** What taps and swipes on the rows of a list do. */
export const taps = {
  /** Listens to the rows; gives what a tap does. What the list's maker says goes before what its mode does. */
  bind(widget: ViewDataWidget): RowTap | undefined {
    const { listPanel, options } = widget
    const functions = new Map(Object.entries(ofMode(widget)))
    for (const { event, fn } of options.listeners ?? []) functions.set(event, fn)
    const tap = functions.get('itemtap')
    functions.set('itemtap', (_list, position, _row, event) => taps.tapped(widget, position, event))
    for (const [name, fn] of functions) {
      listPanel.on(name, (list: List<Row>, position: number, row: HTMLElement, event: Event) =>
        fn(list, position, row, event, widget),
      )
    }
    return tap
  },

  tapped(widget: ViewDataWidget, position: number, event?: Event): void {
    const { listPanel, options } = widget
    const row = listPanel.store.getAt(position)
    if (!row) return
    const { isSelectable, hasDetails } = selections.kindOf(options)
    setTimeout(() => listPanel.deselect(position), isSelectable ? 0 : markTime)
    if (options.multiSelect && !hasDetails) widget.toggle(widget.entryOf(row))
    widget.tapRow(widget.rows.indexOf(row), event)
  },
}

function ofMode(widget: ViewDataWidget): Record<string, RowTap> {
  const { editMode, options } = widget
  const recordAt = (position: number) => widget.rows.indexOf(widget.listPanel.store.getAt(position) as Row)
  if (editMode === 'form') return { itemtap: (_, position) => widget.editItem(recordAt(position)) }
  if (editMode !== 'valuePicker') return {}
  return {
    itemtap: (_, position, row, event) =>
      options.callback?.(recordAt(position), row as HTMLElement, event as Event),
    itemswipe(_, position) {
      if (options.dataObject?.data) widget.reload()
      else widget.remove(recordAt(position))
    },
  }
}
