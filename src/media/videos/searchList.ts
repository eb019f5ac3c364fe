import { html } from 'lit-html'
import { Button, List, Panel, Store, TextField, type PanelConfig } from '../../screen/index.ts'
import { button } from '../../ui/button.ts'
import { listRow } from '../../ui/listRow.ts'
import { stateView, stateWord } from '../../ui/stateView.ts'

export interface Entry {
  title: string
  /** What a tap does. */
  open: () => void
}

/**
 * A list below a search field. `find` gives undefined as long as there is nothing to search, and `reload` says whether new
 * entries came.
 */
export function searchList(
  find: (text: string) => Entry[] | undefined,
  reload: () => Promise<boolean>,
): PanelConfig {
  const store = new Store<Entry>()
  const field = new TextField({ name: 'search', type: 'search', placeholder: 'Enter Search Keyword...' })
  const show = () => {
    const text = field.getValue()
    const found = find(text)
    // Until something has come, the list says why there is nothing.
    if (!found) return
    list.setEmptyText(stateView('empty', { text: text ? stateWord('no results') : undefined }))
    store.load(found)
  }
  const load = () => {
    list.setEmptyText(stateView('loading'))
    void reload().then(() => {
      if (find('')) show()
      else list.setEmptyText(stateView('failed', { retry: load }))
    })
  }
  const clear = () => {
    field.setValue('')
    show()
  }
  field.addCls('search-video')
  field.control.setAttribute('aria-label', 'Search')
  field.control.addEventListener('input', show)
  const list = new List<Entry>({
    store,
    cls: 'oddevenlist leads-on',
    rowCls: () => 'menu_category_item',
    row: ({ title }) => listRow({ title: html`<span class="category_label">${title}</span>` }),
    onTap: (entry) => entry.open(),
    onPull: (done) => {
      void reload().then((isNew) => {
        if (isNew) clear()
        done()
      })
    },
  })
  const bar = new Panel({
    cls: 'video_directory-search_bar',
    layout: 'hbox',
    items: [field, new Button(button.createConfig({ text: 'Clear', cls: 'clear_search', handler: clear }))],
  })
  return {
    scroll: true,
    dockedItems: [bar],
    items: [list],
    listeners: { render: () => (find('') ? show() : load()) },
  }
}
