import type { Feature } from '../core/feature.ts'
import { publishModule } from '../core/publish.ts'
import { addressPickers } from './addressPicker.ts'
import { countries, CountryList } from './countries.ts'

/** The address picker, which comes at its first use, under its names for patches. */
export const feature: Feature = {
  publish() {
    publishModule('', { ...addressPickers, countryList: CountryList })
    publishModule('data', { countries })
  },
}
