import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { catalogue } from './catalogue.ts'

const fetchers: Record<string, () => Promise<void>> = {
  shopDepts: () => catalogue.getDepartmentsData(),
  shopBrands: () => catalogue.getBrandsData(),
  shopOffers: () => catalogue.getOffersData(),
}

/** What the start of an app with a shop waits for. */
export const feature: Feature = {
  prefetch: (tabs) => Promise.all(tabs.map(async ({ name }) => fetchers[name]?.())),
  missing() {
    if (state.shopping_Departments_is_in_app && !catalogue.json_DepartmentsData) return 'loading shop depts'
    if (state.shopping_Brands_is_in_app && !catalogue.json_BrandsData) return 'loading shop brands'
    if (state.shopping_Offers_is_in_app && !catalogue.json_OffersData) return 'loading shop offers'
    return undefined
  },
}
