import { prices, readAmount } from '../../core/prices.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { isServedAt, type MenuItem } from '../types.ts'

/** Where a dish stands in the menu. */
export interface Place {
  category: string
  subcategory?: string | null | undefined
}

/** Which dishes the lists of the menu show, and what of them. A menu for all locations has none chosen. */
export const menuItems = {
  at(location: string | undefined): readonly MenuItem[] {
    return (state.json_MenuInfo ?? []).filter((item) => isServedAt(item, location))
  },

  /** The dishes of a category, or of a subcategory in it. */
  inside(place: Place, location: string | undefined): MenuItem[] {
    return menuItems
      .at(location)
      .filter(
        ({ category, subcategory }) =>
          category === place.category &&
          (place.subcategory === undefined || (subcategory || '') === (place.subcategory || '')),
      )
  },

  /** All dishes, with the categories in the order of their names. */
  byCategory(location: string | undefined): MenuItem[] {
    return [...menuItems.at(location)].sort((a, b) => a.category.localeCompare(b.category))
  },

  isSoldOut({ out_of_stock: mark }: MenuItem): boolean {
    return String(mark) === '1'
  },

  /** A dish without any price is free, or costs what its options do. */
  hasPrice({ price }: Pick<MenuItem, 'price'>): boolean {
    return !price || readAmount(price) !== undefined
  },

  /** The price as customers read it, also when it is none: "POA". */
  priceText(price: string): string {
    return menuItems.hasPrice({ price }) ? prices.formatPriceWithSymbol(price) : price
  },

  /** The description without the name of the dish, with which many begin. */
  description({ name, description }: MenuItem): string {
    const text = description ?? ''
    const start = [`${name} - `, name].find((beginning) => text.startsWith(beginning)) ?? ''
    const rest = text.slice(start.length)
    // "Hamburger" doesn't begin with the name "Ham".
    return start === name && /^[\p{L}\p{M}\p{N}]/u.test(rest) ? text : rest
  },

  /** The address of a dish's picture, small for lists; undefined when it has none. */
  picture({ image }: MenuItem, size: 75 | 200): string | undefined {
    if (!image || image === 'null') return undefined
    const folder = `${state.json_AppearanceInfo?.CDN_ROOT_URL ?? ''}/apps/${settings.appcode}/images`
    if (!image.includes('http')) return `${folder}/${size}/${image}`
    return image.replace(`${folder}/75/`, `${folder}/${size}/`)
  },
}
