export type { ShopBasketRow, ShopOptionGroup, ShopProductDetail } from '../core/areas/shop.ts'

/** A department as the shop service sends it. */
export interface ShopDepartment {
  Name: string
  ChildCats?: ShopDepartment[] | false
  /** "LINK" and an id: a tap opens a page of the shop's web site. */
  Description?: string | null
  /** The path of that page. */
  Furl?: string | null
  ID?: string | number | null
  department_parent_id?: string | number | null
}

/** A row in a list of departments. */
export interface ShopDepartmentEntry extends Omit<ShopDepartment, 'Name' | 'ChildCats'> {
  category: string
  cls: string
  children: ShopDepartmentEntry[] | false
}

/** One form in which a product is sold. */
export interface ShopProductVariant {
  SKU: string
  Price: string | number
  RRP?: string | number | null
  /** Units in stock. */
  Quantity?: string | number | null
  Size?: string | null
  ListingImageURL?: string | null
  Colour?: string | null
  LeadTime?: string | null
}

/** A product in any answer of the catalogue. It has one form (`Single`) or several (`Multi`). */
export interface ShopProduct {
  Title: string
  Brand?: string | null
  /** May hold markup. */
  Description?: string | null
  Bullets?: string[] | null
  Single?: ShopProductVariant | false | null
  Multi?: ShopProductVariant[] | null
}

export interface ShopProductPage {
  Products: ShopProduct[]
  Page?: string | number
  /** How many pages there are. */
  Pages?: string | number
  /** Stands before the name of each listing picture. */
  ListingBaseDir?: string | null
}

/** A row in a list of products. */
export interface ProductRow {
  SKU: string
  Title: string
  Brand?: string | null | undefined
  Description?: string | null | undefined
  Price: string
  RRP?: string | undefined
  Quantity?: string | number | null | undefined
  Size?: string | null | undefined
  Image: string
  isSoldOut?: boolean
  /** For a product in several forms: its position among the products of `productLists.json_ProductsData`. */
  group?: number | undefined
}

export interface OfferGroup {
  Name: string
  OfferItems?: ShopProduct[] | null
}

export interface OffersDocument {
  Record: OfferGroup[]
  Header?: { ListingBaseDir?: string | null } | null
}
