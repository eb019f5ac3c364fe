import { stringTools } from '../core/tools/string.ts'
import { countryNames } from './countryNames.ts'

interface Country {
  /** Its two-letter code. */
  value: string
  title: string
}

/** The countries that the address forms of the checkout offer, in order. */
export const countries: readonly Country[] = Object.entries(countryNames).map(([value, title]) => ({
  value,
  title,
}))

/** Where the address picker's list differs, besides the capitals. */
const pickerNames: Record<string, string> = {
  BL: 'Saint Barthelemy',
  CD: 'Congo, Democratic Republic',
  CI: "Cote D'Ivoire",
  GS: 'South Georgia And Sandwich Isl.',
  GW: 'Guinea-Bissau',
  HM: 'Heard Island & Mcdonald Islands',
  KR: 'Korea',
  MD: 'Moldova',
  MF: 'Saint Martin',
  MK: 'Macedonia',
  TL: 'Timor-Leste',
  TW: 'Taiwan',
  TZ: 'Tanzania',
  UM: 'United States Outlying Islands',
  VC: 'Saint Vincent And Grenadines',
}

/** The countries that the address picker offers, by code: where most users live first. */
export class CountryList {
  getCountryMapping(): Record<string, string> {
    const { KP: _, ...names } = { ...capitalised(countryNames), ...pickerNames }
    const byName = Object.entries(names).sort(([, one], [, other]) => (one < other ? -1 : 1))
    const { GB = '', US = '', ...others } = Object.fromEntries(byName)
    return { GB, US, ...others }
  }
}

function capitalised(names: Readonly<Record<string, string>>): Record<string, string> {
  const capitals = (name: string) => name.replace(/\b(and|of)\b/g, (word) => stringTools.toTitleCase(word))
  return Object.fromEntries(Object.entries(names).map(([code, name]) => [code, capitals(name)]))
}
