import { isRecord } from '../core/isRecord.ts'
import { inTime } from '../core/keptAnswer.ts'
import { local } from '../core/local.ts'
import { jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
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
  async getDepartmentsData(): Promise<void> {
    const answer = await ask('GetCategories', copies.departments, { short: 'short' })
    if (answer === undefined) state.json_DepartmentsData = copyOf(copies.departments)
    else catalogue.createDepartmentsJSON(answer)
    const site = isRecord(answer) && isRecord(answer.Header) && answer.Header.RootURL
    if (site && typeof site === 'string') local.keep(copies.site, site)
  },

  async getBrandsData(): Promise<void> {
    const answer = await ask('GetBrands', copies.brands)
    if (answer === undefined) state.json_BrandsData = copyOf(copies.brands)
    else catalogue.createBrandsJSON(answer)
  },

  async getOffersData(): Promise<void> {
    const answer = await ask('GetOffers', copies.offers)
    if (answer === undefined) state.json_OffersData = storedOffers()
    else catalogue.createOffersJSON(answer)
  },

  /** Takes an answer in. One without a list changes nothing. */
  createDepartmentsJSON(answer: unknown): void {
    state.json_DepartmentsData = keepList(copies.departments, listIn(answer))
  },

  createBrandsJSON(answer: unknown): void {
    state.json_BrandsData = keepList(copies.brands, listIn(answer))
  },

  createOffersJSON(answer: unknown): void {
    const offers = readOffers(answer)
    if (offers) local.keep(copies.offers, JSON.stringify(offers))
    state.json_OffersData = offers ?? storedOffers() ?? { Record: [] }
  },

  /** The rows of a list of departments, with those of the levels below. */
  createMainMenuJSON_for_Departments(
    departments: readonly ShopDepartment[] | null | undefined = state.json_DepartmentsData,
  ): ShopDepartmentEntry[] {
    return (departments ?? []).map(({ Name, ChildCats, ...more }, position) => ({
      ...more,
      category: Name,
      cls: position % 2 === 0 ? 'odd_row' : 'even_row',
      children:
        !!ChildCats && ChildCats.length > 0 && catalogue.createMainMenuJSON_for_Departments(ChildCats),
    }))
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
