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
  Single?: ShopProductVariant | null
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

/** Something that the customer chooses about a product, such as its size. */
export interface ShopOptionGroup {
  label: string
  items: { name: string; price: string | number }[]
  required?: unknown
  /** The position of the chosen item. */
  selected?: number
}

/** All that the shop service knows of a product, with the price of the row that led to it. */
export interface ShopProductDetail {
  SKU: string
  Title: string
  Price: string
  RRP?: string | undefined
  Quantity?: string | number | null | undefined
  Size?: string | null | undefined
  department_id?: string | number | null
  Images?: string[] | null
  ImageURL?: string | null
  /** A badge over the pictures. */
  OfferIconURL?: string | null
  ProductCode?: string | null
  LeadTime?: string | null
  /** The id of a YouTube video. */
  VideoURL?: string | null
  HtmlDescription?: string | null
  /** Empty: there is no limit. */
  StockLevel?: string | number | null
  options?: ShopOptionGroup[] | null
  note: string
}

/** One unit in the basket: the product as it was when it was added, with its price and its options as `note`. */
export type ShopBasketRow = ShopProductDetail
