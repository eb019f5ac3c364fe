import { recordsIn } from '../core/isRecord.ts'
import { imageUrl } from '../core/tools/imageUrl.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { prices, readAmount } from '../core/prices.ts'
import type { ProductRow, ShopProduct, ShopProductVariant } from './types.ts'

/** The row of a product in a list: it stands for its only form, or for the first of several. */
export function productRow(product: ShopProduct, position: number, pictures: string): ProductRow {
  const { Title, Brand, Description, Single, Multi } = product
  const forms = Single ? [Single] : recordsIn<ShopProductVariant>(Multi)
  const [lead] = forms
  return {
    Title,
    Brand,
    Description,
    SKU: Single ? String(Single.SKU ?? '') : `group-${position}`,
    group: Single ? undefined : position,
    Price: priceOf(lead?.Price),
    RRP: priceOf(lead?.RRP),
    Quantity: lead?.Quantity,
    Size: lead?.Size,
    Image: pictureOf(lead, pictures),
    isSoldOut: forms.length > 0 && forms.every(({ Quantity }) => String(Quantity) === '0'),
  }
}

/** Offers show no stock, and the page of a product on offer no recommended price. */
export function offerRow(product: ShopProduct, position: number, pictures: string): ProductRow {
  return { ...productRow(product, position, pictures), RRP: undefined, isSoldOut: false }
}

export function pictureOf(variant: ShopProductVariant | undefined, folder: string): string {
  return variant?.ListingImageURL ? reachable(folder + variant.ListingImageURL) : ''
}

/** The web app can't show pictures from insecure places by itself. */
export function reachable(address: string): string {
  return platformInfo.isNative() ? address : imageUrl.appendImageProxy(address)
}

/** With the currency's decimals; empty for what is no price, such as "POA". */
export function priceOf(value: string | number | null | undefined): string {
  const price = readAmount(value)
  return price === undefined ? '' : prices.add_point_value(price)
}

type Order = (one: ProductRow, other: ProductRow) => number

/** How a list can be sorted. Rows without a price come last, those without a name or brand first. */
export const orders: Record<string, Order> = {
  'Price Low -> High': (one, other) => rank(one, Infinity) - rank(other, Infinity) || 0,
  'Price High -> Low': (one, other) => rank(other, -Infinity) - rank(one, -Infinity) || 0,
  'Name A-Z': (one, other) => compare(one.Title, other.Title),
  'Brand A-Z': (one, other) => compare(one.Brand, other.Brand),
}

function rank({ Price }: ProductRow, withoutPrice: number): number {
  return readAmount(Price) ?? withoutPrice
}

/** By character codes, without the rules of a language. */
function compare(one: unknown, other: unknown): number {
  const [a, b] = [one, other].map((text) => String(text ?? '').toLowerCase()) as [string, string]
  return a < b ? -1 : a > b ? 1 : 0
}
