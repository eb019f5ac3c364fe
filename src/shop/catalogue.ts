import { isRecord } from '../core/isRecord.ts'
import { inTime } from '../core/keptAnswer.ts'
import { local } from '../core/local.ts'
import { jsonOf, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { storedJson } from '../core/storedJson.ts'
import { Observable } from '../screen/events.ts'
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

/** Tells that an answer has come *late*: the lists show the copy that stood in for it. */
export const catalogueEvents = new Observable()

/** Departments, brands and offers. The last good answer of each is kept, and stands in for one that doesn't come. */
export const catalogue = {
  /** Null: it could not be had. */
  json_DepartmentsData: undefined as ShopDepartment[] | null | undefined,
  json_BrandsData: undefined as string[] | null | undefined,
  json_OffersData: undefined as OffersDocument | null | undefined,

  async getDepartmentsData(): Promise<void> {
    const take = (answer: unknown) => {
      catalogue.createDepartmentsJSON(answer)
      const site = isRecord(answer) && isRecord(answer.Header) && answer.Header.RootURL
      if (site && typeof site === 'string') local.keep(copies.site, site)
    }
    const hasCome = await ask('GetCategories', copies.departments, take, { short: 'short' })
    if (!hasCome) catalogue.json_DepartmentsData = copyOf(copies.departments)
  },

  async getBrandsData(): Promise<void> {
    const hasCome = await ask('GetBrands', copies.brands, (answer) => catalogue.createBrandsJSON(answer))
    if (!hasCome) catalogue.json_BrandsData = copyOf(copies.brands)
  },

  async getOffersData(): Promise<void> {
    const hasCome = await ask('GetOffers', copies.offers, (answer) => catalogue.createOffersJSON(answer))
    if (!hasCome) catalogue.json_OffersData = storedOffers()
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

/** Hands the JSON of an answer on, also when it is so slow that the copy has to stand in first. False: it has not come. */
async function ask(
  feed: string,
  copy: string,
  take: (answer: unknown) => void,
  form?: Record<string, unknown>,
): Promise<boolean> {
  const asked = askShop(feed, form, { appcode: settings.appcode })
  const reply = await inTime(asked, () => local.getItem(copy) !== null)
  const read = (one: Reply) => {
    const answer = jsonOf(one)
    if (answer !== undefined) take(answer)
    return answer !== undefined
  }
  if (reply.ended === 'timeout') void asked.then((late) => read(late) && catalogueEvents.fire('late'))
  return read(reply)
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
