import { alerts } from '../../ui/alerts.ts'
import type { ViewDataWidget } from './recordList.ts'
import type { ListSelectionEntry, RecordListOptions, Row } from './types.ts'

/** The picked rows of record lists. */
export const selections = {
  /** What taps can do in a list. */
  kindOf({ selectable, infobutton, multiSelect = false }: RecordListOptions) {
    return {
      isSelectable: isOn(selectable) || multiSelect,
      /** A newly picked row replaces the one before. */
      isSingle: !multiSelect && Number(selectable) === 1,
      hasDetails: isOn(infobutton),
    }
  },

  isPicked(list: ViewDataWidget, row: Row): boolean {
    return list.selection.some(({ index }) => list.rows[index] === row)
  },

  /** Picks a row, or unpicks it. */
  toggle(list: ViewDataWidget, entry: ListSelectionEntry): void {
    const { selection, options } = list
    const { isSingle } = selections.kindOf(options)
    const others = isSingle ? [] : selection.filter(({ index }) => index !== entry.index)
    if (selection.some(({ index }) => index === entry.index)) {
      selections.set(list, others)
      return
    }
    const most = Math.trunc(Number(options.maxSelectable)) || Infinity
    if (others.length < most) selections.set(list, [...others, entry])
    else if (most === 1 && options.multiSelect) askToReplace(list, entry)
    else alerts.alert('', 'Maximum number of options selected.')
  },

  /** The answer to whether another row shall replace the picked one. The list's owner is told as of a tap. */
  confirmChange(list: ViewDataWidget, answer: string, entry: ListSelectionEntry): void {
    if (answer !== 'continue') return
    selections.set(list, [entry])
    list.tapRow(entry.index)
  },

  /** Replaces the selection, and shows it. Who holds the old one keeps it. */
  set(list: ViewDataWidget, selection: readonly ListSelectionEntry[]): void {
    const changed = new Set([...list.selection, ...selection].map(({ index }) => list.rows[index]))
    list.selection = selection
    for (const row of changed) if (row) list.listPanel.store.update(row)
  },

  /**
   * Picks what was picked in an earlier list of these rows. The rows get the values that were chosen for them; entries
   * without a row are dropped.
   */
  restore(list: ViewDataWidget): void {
    list.selection = (list.options.presetSelectedItems ?? []).flatMap((entry) => {
      const row = list.rows[entry.index]
      if (!row) return []
      row.selectedValues = entry.data.selectedValues ?? {}
      return { ...entry, data: row }
    })
  },
}

function isOn(option: boolean | number | string | undefined): boolean {
  return Boolean(option) && option !== '0' && option !== 'false'
}

function askToReplace(list: ViewDataWidget, entry: ListSelectionEntry): void {
  const { MessageBox } = alerts
  new MessageBox({
    title: 'Change Selection',
    message: 'Only 1 option can be selected. Your previously selected option will be deselected.',
    buttons: [MessageBox.B_CANCEL, { text: 'Continue', itemId: 'continue' }],
    callback: (answer) => selections.confirmChange(list, answer, entry),
  })
}
