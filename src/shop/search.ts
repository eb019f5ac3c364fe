import type { Tab } from '../core/types.ts'
import { Button, Component, Form, TextField, type PanelConfig } from '../screen/index.ts'
import { closeKeyboard } from '../screen/fields.ts'
import { lowerStrip } from '../shell/appearance/backgrounds.ts'
import { pageBackground } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { productLists } from './productLists.ts'

/** The field that was used last. */
let lastWords: TextField | undefined

/** The tab that finds products by words. */
export const search = {
  createSearchPanel(_type: string, title: string, more: 0 | 1, tab: Tab): PanelConfig {
    productLists.tabData = tab
    const words = new TextField({ name: 'search', label: 'Please enter search word(s)', type: 'search' })
    const find = () => {
      lastWords = words
      productLists.tabData = tab
      search.onSearch()
    }
    lastWords = words
    const form = new Form({
      cls: 'search_form',
      items: [words, new Button(button.createConfig({ text: 'Search', handler: find }))],
    })
    form.on('submit', find)
    return {
      title: more ? 'Search' : title,
      scroll: true,
      bodyStyle: pageBackground(tab, 'cover'),
      items: [form],
      dockedItems: lowerStrip(tab),
      listeners: {
        render: ({ el }: Component) =>
          el.addEventListener('click', (event) => search.blur_input_shopping_search(event)),
      },
    }
  },

  onSearch(): void {
    lastWords?.blur()
    productLists.showProductList(productLists.tabData, undefined, lastWords?.getValue() ?? '', 'kw')
  },

  /** A tap beside the field closes the phone's keyboard. */
  blur_input_shopping_search({ target }: Event): void {
    if (!(target instanceof HTMLInputElement)) closeKeyboard()
  },
}
