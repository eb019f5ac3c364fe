import { isRecord, recordsIn } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { keptAnswer } from '../core/keptAnswer.ts'
import { prices, readAmount } from '../core/prices.ts'
import { jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { ShippingCosts } from './cart/shipping.ts'
import {
  isSameId,
  isServedAt,
  type CartItem,
  type Choice,
  type MenuCategory,
  type MenuItem,
  type OptionGroup,
  type OptionList,
} from './types.ts'

/** The menu of the business and the terms of its loyalty credit. */
export const menuData = {
  json_MenuCategory: undefined as MenuCategory[] | undefined,
  json_LoyaltyInfo: undefined as unknown,

  /** Downloads the menu. Resolves when it is there, or can't be had. */
  async getJsonMenuInfo(): Promise<void> {
    // The menu is everybody's, and a start needs it: it doesn't wait until a phone has told its id.
    const options = { query: { appcode: settings.appcode, device_id: state.device_uuid }, isPublic: true }
    const address = `${settings.serviceURL}getMenu-v3.php`
    const { value: items, isFresh, reply } = await keptAnswer('menu', address, readMenu, options)
    // The menu in memory is as good as its copy, and knows the addresses of its pictures.
    if (items && (isFresh || !state.json_MenuInfo)) {
      for (const item of items) item.image = imageAddress(item.image, isFresh)
      state.json_MenuInfo = items
    }
    const credit = loyaltyIn(jsonOf(reply))
    if (credit !== null) calls.account_setLoyalty?.(Number(credit))
    if ((state.json_MenuInfo?.length ?? 0) > settings.Limit_MenuItem_OnePage) {
      menuData.json_MenuCategory = menuData.categoriesOf()
    }
  },

  async getJsonLoyaltyInfo(): Promise<void> {
    const options = { query: { appcode: settings.appcode }, fresh: true, isPublic: true }
    const address = `${settings.serviceURL}getLoyalty.php`
    const readTerms = (json: unknown) => json || undefined
    const { value } = await keptAnswer('loyalty_info', address, readTerms, options)
    menuData.json_LoyaltyInfo = value ?? null
  },

  /** Writes the prices with the currency's decimals. What is none, such as "POA", stays for customers to read. */
  add_point_price_MenuInfo(items: MenuItem[]): MenuItem[] {
    for (const item of items) {
      const price = readAmount(item.price)
      item.price = price === undefined ? String(item.price ?? '') : prices.add_point_value(price)
    }
    return items
  },

  /**
   * An item of the menu. For a line that was ordered or stored before it is a copy with that line's choices; the id
   * "shipping" stands for the delivery.
   */
  getItemJSONById(id: string | number, line?: Partial<CartItem>): MenuItem | CartItem | undefined {
    if (id === 'shipping') {
      const { cost_str: price } = new ShippingCosts()
      return { id, name: id, category: '', price, ordered_price: price, note: '' }
    }
    const item = state.json_MenuInfo?.find((one) => isSameId(one.id, id))
    if (!item || !line) return item
    const { note, ordered_price, arraySelectedOptions, arraySelectedGroupOptions } = line
    return {
      ...item,
      note: note ?? '',
      ordered_price: ordered_price ?? item.price,
      ...(arraySelectedOptions && { arraySelectedOptions }),
      ...(arraySelectedGroupOptions && { arraySelectedGroupOptions }),
    }
  },

  /**
   * The categories of a menu with their subcategories, in the order of their first items: those of the chosen location,
   * and always the very first.
   */
  categoriesOf(
    keepPanels = false,
    items: readonly MenuItem[] = state.json_MenuInfo ?? [],
    location = local.getItem('takeaway_locationID') ?? undefined,
  ): MenuCategory[] {
    const categories: MenuCategory[] = []
    for (const item of items) {
      const { category, subcategory } = item
      const known = categories.find((one) => one.category === category)
      if (known) {
        const inside = known.subcategory
        if (inside?.every((one) => one.subcategory !== subcategory)) {
          inside.push({ subcategory, cls: rowClass(inside.length) })
        }
        continue
      }
      const isFirst = categories.length === 0
      if (isFirst || isServedAt(item, location)) {
        categories.push({
          category,
          cls: rowClass(categories.length),
          subcategory: subcategory ? [{ subcategory, cls: rowClass(0) }] : null,
        })
      }
      // The panel of the category shows the old items.
      if (!keepPanels && !isFirst) state.sub_menu_panel[category] = undefined
    }
    return categories
  },
}

/** The dishes of a menu document; undefined when it has none. */
function readMenu(json: unknown): MenuItem[] | undefined {
  if (!isRecord(json) || !Array.isArray(json.menuitems)) return undefined
  const items = recordsIn<MenuItem>(json.menuitems)
  for (const item of items) {
    // A dish may have no category, and a beer may be called 1664.
    for (const key of ['name', 'category', 'description'] as const) item[key] = String(item[key] ?? '')
    item.subcategory = item.subcategory ? String(item.subcategory) : null
    item.options = recordsIn<OptionList>(item.options).map((list) => ({
      ...list,
      label: String(list.label ?? ''),
      items: readChoices(list.items),
    }))
    const groups = Object.entries(isRecord(item.jsonOptions) ? item.jsonOptions : {})
    item.jsonOptions = Object.fromEntries(
      groups.flatMap(([name, group]) => (isRecord(group) ? [[name, readGroup(group)]] : [])),
    )
  }
  return menuData.add_point_price_MenuInfo(items)
}

/** Who takes choices away may leave a minimum that nobody can reach any more. */
function readGroup(record: Record<string, unknown>): OptionGroup {
  const group = record as unknown as OptionGroup
  const choices = readChoices(group.choices)
  const most = Math.min(choices.length, readAmount(group.max) || Infinity)
  const isOutOfReach = (readAmount(group.min) ?? 0) > most
  return { ...group, choices, ...(isOutOfReach && { min: most }) }
}

function readChoices(list: unknown): Choice[] {
  return recordsIn<Choice>(list).map((choice) => ({ ...choice, name: String(choice.name ?? '') }))
}

/** The user's loyalty credit, which may come without a menu; null when it is not known. */
function loyaltyIn(json: unknown): unknown {
  return isRecord(json) && isRecord(json.clientdetails)
    ? (json.clientdetails.loyalty_available ?? null)
    : null
}

/** The address of a picture; "null" stands for none. Without a connection there is no use in completing an address. */
function imageAddress(image: unknown, isOnline: boolean): string {
  const file = String(image || 'null')
  if (file === 'null' || file.includes('http') || !isOnline) return file
  return `${state.json_AppearanceInfo?.CDN_ROOT_URL ?? ''}/apps/${settings.appcode}/images/75/${file}`
}
