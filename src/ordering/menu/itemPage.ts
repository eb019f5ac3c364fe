import { html, nothing, type TemplateResult } from 'lit-html'
import { stringTools } from '../../core/tools/string.ts'
import type { Tab } from '../../core/types.ts'
import { Component, Panel, SelectField, type Item } from '../../screen/index.ts'
import { Analytics } from '../../services/analytics.ts'
import { openPage } from '../../shell/page.ts'
import { hidePicture } from '../../ui/hidePicture.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import type { Choice, MenuItem, OptionList, SelectedOption, ViewedItem } from '../types.ts'
import { itemOptions } from './itemOptions.ts'
import { menuItems } from './menuItems.ts'
import { optionGroup } from './optionGroup.ts'
import { OrderBar } from './orderBar.ts'
import { cart } from '../cart/cart.ts'

const decode = (text: string) => stringTools.decodeSpecialHtml(text)
const optionText = localiseText.from('tab-menu-item-options|label', { case: 'title' })

/** The page of one dish: its picture and description, its options, and how many are wanted. */
export const itemPage = {
  viewItemInfo(dish: MenuItem, tab: Tab | undefined): void {
    const item = (cart.viewedItem = toViewed(dish))
    const { id, name, category, subcategory } = item
    Analytics.trackMenuItemView(name, id, {
      ...(category && { category }),
      ...(subcategory && { subcategory }),
    })
    const order = new OrderBar(item)
    const showPrice = () => order.draw()
    openPage({
      tab,
      title: decode([category || name, category && subcategory].filter(Boolean).join(' - ')),
      cls: 'page menu_item_page',
      dockedItems: [order],
      items: [
        new Component({ content: introduction(item) }),
        ...(item.options?.length ? [optionLists(item, item.options, showPrice)] : []),
        ...Object.entries(item.jsonOptions ?? {}).map(([groupName, group]) =>
          optionGroup({ name: groupName, group, item, tab, onChange: showPrice }),
        ),
      ],
    })
  },
}

function toViewed(dish: MenuItem): ViewedItem {
  const { category, subcategory, out_of_stock, featured, id, name, options, price, jsonOptions } = dish
  const description = menuItems.description(dish)
  const image = menuItems.picture(dish, 200) ?? 'null'
  return {
    category,
    subcategory,
    out_of_stock,
    featured,
    id,
    name,
    price,
    jsonOptions,
    description,
    image,
    options: options ?? [],
    note: '',
    ordered_price: null,
    ...(itemOptions.hasOptions(dish) && { arraySelectedOptions: [], arraySelectedGroupOptions: {} }),
  }
}

function introduction({ name, image, description }: ViewedItem): TemplateResult {
  const hasPicture = image !== 'null'
  return html`<div class="menu_item_masthead ${hasPicture ? 'menu_item_pictured' : ''}">
      ${hasPicture ? html`<img src=${image} alt="" @error=${hidePicture} />` : nothing}
      <h2>${ownerHtml(name)}</h2>
    </div>
    ${description ? html`<div class="menu_item_description">${ownerHtml(description)}</div>` : nothing}`
}

/** A field for each kind of option of which one is taken. */
function optionLists(item: ViewedItem, lists: readonly OptionList[], onChange: () => void): Item {
  const title = new Component({ cls: 'menu_options_title', content: `${optionText('select options')}:` })
  const fields = lists.map((list, at) => {
    const label = decode(list.label)
    // One for each list: two may have the same label.
    const option: SelectedOption = { name: list.label, price: '0', content: '' }
    const choices = list.items.map(({ name, price }, position) => ({
      value: position,
      text: `${decode(name)} (${itemOptions.priceText(price)})`,
    }))
    return new SelectField({
      name: `option_group_${at}`,
      label,
      options: [{ value: 'none', text: `${optionText('select')} ${label}` }, ...choices],
      listeners: {
        change(_: unknown, position: number | 'none') {
          choose(item, option, position === 'none' ? undefined : list.items[position])
          onChange()
        },
      },
    })
  })
  return new Panel({ cls: 'menu_options', items: [title, ...fields] })
}

function choose(item: ViewedItem, option: SelectedOption, choice: Choice | undefined): void {
  Object.assign(option, { price: String(choice?.price ?? 0), content: choice?.name ?? '' })
  const before = item.arraySelectedOptions ?? []
  if (!before.includes(option)) item.arraySelectedOptions = [...before, option]
}
