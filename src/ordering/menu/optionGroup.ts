import { html, nothing, type TemplateResult } from 'lit-html'
import { stringTools } from '../../core/tools/string.ts'
import type { Tab } from '../../core/types.ts'
import { Component } from '../../screen/index.ts'
import { fetchScreen } from '../../ui/fetchScreen.ts'
import type { OptionGroup, SelectedChoice, ViewedItem } from '../types.ts'
import { itemOptions } from './itemOptions.ts'

interface GroupConfig {
  name: string
  group: OptionGroup
  item: ViewedItem
  tab: Tab | undefined
  onChange: () => void
}

const decode = (text: string) => stringTools.decodeSpecialHtml(text)

/** An option group on the page of a dish, with what has been chosen of it. A tap opens all its choices. */
export function optionGroup({ name, group, item, tab, onChange }: GroupConfig): Component {
  const box = new Component({ cls: 'menu_item_box' })
  const chosen = () => item.arraySelectedGroupOptions?.[name] ?? []
  const open = async () => {
    const screen = await fetchScreen(import('./choiceList.ts'))
    if (box.destroyed) return
    screen?.openChoiceList({
      name,
      group,
      tab,
      chosen: chosen(),
      onChange(choices) {
        keepChoices(item, name, choices)
        draw()
        onChange()
      },
    })
  }
  const draw = () => {
    box.el.classList.toggle('menu_item_box_empty', chosen().length === 0)
    box.setContent(
      html`<button type="button" class="leads-on" @click=${() => void open()}>
        <span class="menu_item_box_row">
          <strong>${decode(name)}</strong>
          <small>${itemOptions.restriction(group)}</small>
        </span>
        ${chosen().length > 0 ? values(group, chosen()) : nothing}
      </button>`,
    )
  }
  draw()
  return box
}

/** What was chosen last comes first. */
function values(group: OptionGroup, chosen: readonly SelectedChoice[]): TemplateResult {
  const cost = itemOptions.groupCost(group, chosen)
  const names = chosen.map(({ data: { name, price } }) =>
    itemOptions.isFixed(group)
      ? decode(name)
      : `${decode(name)} (\u00a0${itemOptions.priceText(price)}\u00a0)`,
  )
  return html`<span class="menu_item_box_row">
    <small>${names.reverse().join(', ')}</small>
    ${cost > 0 ? html`<span>${itemOptions.priceText(cost)}</span>` : nothing}
  </span>`
}

/** Groups without a choice are left out, and the others are in order: equal dishes make equal lines in the cart. */
function keepChoices(item: ViewedItem, name: string, choices: SelectedChoice[]): void {
  const groups = { ...item.arraySelectedGroupOptions, [name]: choices }
  const chosen = Object.entries(groups).filter(([, all]) => all.length > 0)
  item.arraySelectedGroupOptions = Object.fromEntries(chosen.sort(([a], [b]) => (a < b ? -1 : 1)))
}
