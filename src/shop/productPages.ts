import { isRecord } from '../core/isRecord.ts'
import { jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { productRow } from './productRows.ts'
import { askShop } from './service.ts'
import type { ProductRow, ShopProductPage } from './types.ts'

/** What a list is of: a department, a brand, or the products that words find. */
export type ProductKind = 'dept' | 'brand' | 'kw'

const feeds: Record<ProductKind, [feed: string, parameter: string]> = {
  dept: ['GetByCategory', 'category'],
  brand: ['GetByBrand', 'brand'],
  kw: ['GetBySearch', 'search'],
}

export interface ProductQuery {
  kind: ProductKind
  name: string
  /** The id of a department that has one. */
  id?: string | number | null | undefined
}

/** The products of one list, fetched page by page. */
export class ProductPages {
  /** All products so far, with what the last answer said besides. */
  readonly data: ShopProductPage = { Products: [] }
  hasMore = false
  private page = 0
  /** Counts the requests: only the answer to the last one is taken in. */
  private asked = 0
  private readonly query: ProductQuery
  private readonly onNothing: (message: string) => void

  /** `onNothing` gets what the user is told when there is no first page. */
  constructor(query: ProductQuery, onNothing: (message: string) => void) {
    this.query = query
    this.onNothing = onNothing
  }

  /** The rows of the first page or of the next one; undefined for an answer that can't be read. */
  async load(isFirst: boolean): Promise<ProductRow[] | undefined> {
    const asked = ++this.asked
    const page = isFirst ? 1 : this.page + 1
    const reply = await this.ask(page)
    if (asked !== this.asked) return undefined
    if (reply.ended !== 'answer') {
      this.hasMore = false
      if (!isFirst) return []
      this.onNothing('Temporarily out of stock - please try later.')
      return this.rowsFrom(0)
    }
    const answer = readPage(jsonOf(reply))
    if (!answer) return undefined
    if (isFirst && answer.Products.length === 0) {
      this.onNothing('Temporarily out of stock, please try later.')
    }
    return this.take(page, answer)
  }

  private ask(page: number) {
    const { kind, name, id } = this.query
    const [feed, parameter] = feeds[kind]
    const { appcode, pagesize_shopping: pageSize } = settings
    return askShop(feed, { page, appcode, pageSize, [parameter]: name, ID: id || undefined })
  }

  private take(page: number, answer: ShopProductPage): ProductRow[] {
    const before = page === 1 ? [] : this.data.Products
    const { Products: products, Page, Pages } = answer
    Object.assign(this.data, answer, { Products: [...before, ...products] })
    this.page = page
    this.hasMore = products.length >= settings.pagesize_shopping && Number(Pages) !== Number(Page)
    return this.rowsFrom(before.length)
  }

  private rowsFrom(start: number): ProductRow[] {
    const { Products, ListingBaseDir } = this.data
    return Products.slice(start).map((product, at) => productRow(product, start + at, ListingBaseDir ?? ''))
  }
}

function readPage(answer: unknown): ShopProductPage | undefined {
  const page = isRecord(answer) && answer.Record
  return isRecord(page) && Array.isArray(page.Products) ? (page as unknown as ShopProductPage) : undefined
}
