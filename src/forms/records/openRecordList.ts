import type { Item, Panel } from '../../screen/index.ts'
import { openPage } from '../../shell/page.ts'
import { showMore } from '../../shell/showMore.ts'
import { button } from '../../ui/button.ts'
import { ViewDataWidget } from './recordList.ts'
import type { RecordListOptions } from './types.ts'

/** Record lists, under the names by which patches make and open them. */
export const recordLists = {
  ViewDataWidget,

  /** The card of a tab on the bar, or else a page that is on show at once. */
  createViewDataPanel(title: string, options: RecordListOptions = {}): Panel {
    if (options.isMainTab) return new recordLists.ViewDataWidget(title, options).panel
    const { page, panel } = openRecordList(title, options)
    return page ?? panel
  },

  /** The page of a tab that was chosen from a list. */
  showMoreViewDataPanel(title: string, options: RecordListOptions = {}): Panel {
    const list = new recordLists.ViewDataWidget(title, options)
    const listeners = { hide: () => list.leave() }
    return (list.page = showMore(
      { title, layout: 'fit', scroll: false, items: [list.panel], listeners },
      { tab: list.tab, buttons: titleBarOf(list).buttons },
    ))
  },
}

/**
 * Opens a record list as a page above what is on show.
 *
 *     openRecordList('Select Size', {
 *       editMode: 'list', dataObject: { data: sizes }, row: ({ name }) => listRow({ title: String(name) }),
 *       listeners: [{ event: 'itemtap', fn: (_, position) => choose(sizes[position]) }],
 *     })
 */
export function openRecordList(title: string, options: RecordListOptions = {}): ViewDataWidget {
  const list = new recordLists.ViewDataWidget(title, options)
  list.page = openPage({
    title,
    tab: list.tab,
    layout: 'fit',
    scroll: false,
    ...titleBarOf(list),
    items: [list.panel],
    onClose: () => list.leave(),
  })
  return list
}

/** What stands in a list's title bar: its way back, where its maker has another action, and its buttons. */
export function titleBarOf(list: ViewDataWidget): { back?: Item; buttons: Item[] } {
  const { toolbarRightButton: right } = list.options
  const buttons: Item[] = [{ xtype: 'spacer' }]
  if (list.editMode === 'form') {
    const handler = () => list.editItem('new')
    buttons.push(button.createHeaderIconConfig({ iconCls: 'add', label: 'Add', handler }))
  }
  if (!right) return { buttons }
  buttons.push(button.createHeaderConfig({ text: right.title, handler: () => right.fn(list) }))
  return { back: button.createHeaderConfig({ text: 'Cancel', handler: () => list.close() }), buttons }
}
