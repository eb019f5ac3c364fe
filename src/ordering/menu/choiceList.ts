import { stringTools } from '../../core/tools/string.ts'
import type { Tab } from '../../core/types.ts'
import { openRecordList, type ListSelectionEntry } from '../../forms/index.ts'
import { listRow } from '../../ui/listRow.ts'
import type { Choice, OptionGroup, SelectedChoice } from '../types.ts'
import { itemOptions } from './itemOptions.ts'

interface ChoiceListOptions {
  name: string
  group: OptionGroup
  tab: Tab | undefined
  chosen: readonly SelectedChoice[]
  /** Gets the choices, in the order in which they were made, after each tap. */
  onChange: (chosen: SelectedChoice[]) => void
}

/** Opens all choices of an option group, of which several can be taken. */
export function openChoiceList({ name, group, tab, chosen, onChange }: ChoiceListOptions): void {
  const isFixed = itemOptions.isFixed(group)
  openRecordList(stringTools.decodeSpecialHtml(name), {
    tab,
    editMode: 'list',
    // The list writes into its rows: the menu's own stay as they are.
    dataObject: { data: group.choices.map((choice) => ({ ...choice })) },
    row(row) {
      const choice = row as unknown as Choice
      return listRow({
        title: stringTools.decodeSpecialHtml(choice.name),
        // What takes something off has its own sign.
        aside: isFixed ? undefined : `( +${itemOptions.priceText(choice.price)} )`.replace('+-', '-'),
      })
    },
    multiSelect: true,
    maxSelectable: group.max,
    presetSelectedItems: chosen as unknown as ListSelectionEntry[],
    emptyText: 'There are no multi-options for this group!',
    headerTitle: itemOptions.restriction(group),
    doneButton: true,
    doneText: doneText(group, chosen),
    listeners: [
      {
        event: 'itemtap',
        fn(_list, _position, _row, _event, { selection, doneButton }) {
          const choices = selection.map(({ index, data }) => ({ index, data: data as unknown as Choice }))
          doneButton?.setText(doneText(group, choices))
          onChange(choices)
        },
      },
    ],
  })
}

function doneText(group: OptionGroup, chosen: readonly SelectedChoice[]): string {
  const cost = itemOptions.groupCost(group, chosen)
  return cost > 0 ? `Done ( +${itemOptions.priceText(cost)} )` : 'Done'
}
