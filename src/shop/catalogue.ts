import { isRecord } from '../core/isRecord.ts'
import { inTime } from '../core/keptAnswer.ts'
import { local } from '../core/local.ts'
import { jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { storedJson } from '../core/storedJson.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { askShop, listIn } from './service.ts'
import type { OffersDocument, ShopDepartment, ShopDepartmentEntry } from './types.ts'

const copies = {
  departments: 'velm_ShoppingDepartments',
  brands: 'velm_ShoppingBrands',
  offers: 'velm_ShoppingOffers',
  /** Where the pages of the shop's web site are; stored under this spelling. */
  site: 'velm_ShoppingRoorURL',
}

/** Departments, brands and offers. The last good answer of each is kept, and stands in for one that doesn't come. */
export const catalogue = {
  /** Null: it could not be had. */
  json_DepartmentsData: undefined as ShopDepartment[] | null | undefined,
  json_BrandsData: undefined as string[] | null | undefined,
  json_OffersData: undefined as OffersDocument | null | undefined,

  async getDepartmentsData(): Promise<void> {
    const answer = await ask('GetCategories', copies.departments, { short: 'short' })
    if (answer === undefined) catalogue.json_DepartmentsData = copyOf(copies.departments)
    else catalogue.createDepartmentsJSON(answer)
    const site = isRecord(answer) && isRecord(answer.Header) && answer.Header.RootURL
    if (site && typeof site === 'string') local.keep(copies.site, site)
  },

  async getBrandsData(): Promise<void> {
    const answer = await ask('GetBrands', copies.brands)
    if (answer === undefined) catalogue.json_BrandsData = copyOf(copies.brands)
    else catalogue.createBrandsJSON(answer)
  },

  async getOffersData(): Promise<void> {
    const answer = await ask('GetOffers', copies.offers)
    if (answer === undefined) catalogue.json_OffersData = storedOffers()
    else catalogue.createOffersJSON(answer)
  },

  /** Takes an answer in. One without a list changes nothing. */
  createDepartmentsJSON(answer: unknown): void {
    catalogue.json_DepartmentsData = keepList(copies.departments, listIn(answer))
  },

  createBrandsJSON(answer: unknown): void {
    catalogue.json_BrandsData = keepList(copies.brands, listIn(answer))
  },

  createOffersJSON(answer: unknown): void {
    const offers = readOffers(answer)
    if (offers) local.keep(copies.offers, JSON.stringify(offers))
    catalogue.json_OffersData = offers ?? storedOffers() ?? { Record: [] }
  },

  /** The rows of a list of departments, by default the highest ones, with those of the levels below. */
  createMainMenuJSON_for_Departments(departments?: readonly ShopDepartment[]): ShopDepartmentEntry[] {
    return (departments ?? catalogue.json_DepartmentsData ?? []).map(
      ({ Name, ChildCats, ...more }, position) => ({
        ...more,
        category: Name,
        cls: rowClass(position),
        children:
          !!ChildCats && ChildCats.length > 0 && catalogue.createMainMenuJSON_for_Departments(ChildCats),
      }),
    )
  },

  /** The address before the pages of the shop's web site; null as long as the service has sent none. */
  siteAddress: (): string | null => local.getItem(copies.site),
}

/** The JSON of an answer; undefined when there is none, or when the copy has to stand in for a slow one. */
async function ask(feed: string, copy: string, form?: Record<string, unknown>): Promise<unknown> {
  const { appcode } = settings
  return jsonOf(await inTime(askShop(feed, form, { appcode }), () => local.getItem(copy) !== null))
}

function keepList<T>(key: string, list: T[] | undefined): T[] {
  if (list) local.keep(key, JSON.stringify(list))
  return list ?? copyOf<T>(key) ?? []
}

function copyOf<T>(key: string): T[] | null {
  const copy = storedJson(key)
  return Array.isArray(copy) ? (copy as T[]) : null
}

function readOffers(document: unknown): OffersDocument | undefined {
  return listIn(document) && (document as OffersDocument)
}

function storedOffers(): OffersDocument | null {
  return readOffers(storedJson(copies.offers)) ?? null
}
