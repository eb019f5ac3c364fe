import { html } from 'lit-html'
import { dataStores } from '../core/dataStores.ts'
import { List, Panel, Store, type Item } from '../screen/index.ts'
import './controls.css'

interface PickerRecord {
  /** What the row shows. */
  item: unknown
}

/** A list of records, or the name of a local data store. */
interface PickerData {
  data?: readonly PickerRecord[] | undefined
  dataStore_name?: string | undefined
}

interface ValuePickerPanel extends Panel {
  show_anim(): void
  hide_anim(): void
}

type PickCallback = (index: number, row: HTMLElement, event: Event) => void

/** A small list from which one entry is picked. */
export const valuePicker = {
  /** The picker that is open, or was last. */
  AF_valuePicker_panel: undefined as ValuePickerPanel | undefined,

  /**
   * Opens a picker in the place of the one before. It stays open after a tap: the callback closes it with `hide_anim`.
   * A required one can't be left without a choice.
   */
  AF_valuePicker(
    title: string,
    callback: PickCallback,
    { data = [], dataStore_name: storeName }: PickerData,
    { required = false } = {},
  ): void {
    const records = () => new Store<PickerRecord>(storeName ? dataStores.getDataStore(storeName).all() : data)
    const list = new List<PickerRecord>({
      store: records(),
      emptyText: 'No Entries',
      scroll: true,
      row: ({ item }) =>
        html`<div class="more_tab_item">
          <div class="more_tab_item_img"></div>
          <div class="more_tab_item_label">${item}</div>
        </div>`,
    })
    list.on('itemtap', (_: unknown, index: number, row: HTMLElement, event: Event) => {
      setTimeout(() => list.deselect(index), 500)
      callback(index, row, event)
    })
    list.on('itemswipe', (_: unknown, index: number) => {
      if (!storeName) return
      dataStores.dataStore_deleteItem(storeName, index)
      list.setStore(records())
    })

    valuePicker.AF_valuePicker_panel?.destroy()
    const cancel: Item = {
      xtype: 'button',
      cls: 'button',
      text: 'Cancel',
      width: 60,
      style: 'font-size: 16px; padding: 0',
      handler: () => panel.hide_anim(),
    }
    const panel = Object.assign(
      new Panel({
        id: 'AF_valuePicker_form',
        title,
        floating: true,
        modal: true,
        hideOnMaskTap: !required,
        width: 300,
        height: 320,
        layout: 'fit',
        dockedItems: [
          {
            xtype: 'toolbar',
            cls: 'header_bar_standard',
            height: 40,
            title,
            items: required ? [] : [cancel],
          },
        ],
        items: [list],
      }),
      {
        show_anim: () => void panel.show({ type: 'pop', duration: 200 }),
        hide_anim: () => void panel.hide({ type: 'pop', duration: 100 }),
      },
    )
    valuePicker.AF_valuePicker_panel = panel
    panel.show_anim()
  },
}
