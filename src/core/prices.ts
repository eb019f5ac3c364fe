import { state } from './state.ts'
import { stringTools } from './tools/string.ts'
import type { Currency } from './types.ts'

function currency(): Currency {
  return state.currency || {}
}

/** The symbol is stored as HTML: "&pound;". */
function symbolText(): string {
  const page = new DOMParser().parseFromString(currency().symbol ?? '', 'text/html')
  return page.body.textContent ?? ''
}

/**
 * A comma parts thousands, but decimals where one or two digits follow it: half of Europe writes "12,50". It has to stand in
 * the first number: in "4.50 / 0,5 l" it is that of the size.
 */
const decimalComma = /^[^\d,]*[\d.]*,\d{1,2}(?![\d,.])/
/** Others part thousands by blanks or apostrophes: "1 250,50", "1'250.00". A size behind a price is none: "4.99 750ml", "5 500g". */
const partedThousands = /(^|[^\w.,])([1-9]\d{0,2}(?:[\s'’]\d{3})+)(?!\d|\s?(?:[cm]?l|k?g)(?![\p{L}'’]))/giu

/** The amount as services read it, with a point alone: "1250.00", "12.50". */
export function withPoint(value: number | string): string {
  const symbol = currency().symbol ?? ''
  const text = String(value)
    // The symbol may stand for the point, as in "12€50", and may be letters, as in "CHF 12.50".
    .replace(/(\d)\p{Sc}(?=\d)/u, '$1.')
    // A point behind its letters is theirs: "Rs.500", "12,50kr."
    .replace(/\p{L}$/u.test(symbol) ? `${symbol}.` : symbol, '')
    .replace(symbol, '')
    .replace(/\p{Sc}/gu, '')
    .replace(partedThousands, (_, before: string, thousands: string) => before + thousands.replace(/\D/g, ''))
    .trim()
  return decimalComma.test(text) ? text.replaceAll('.', '').replace(',', '.') : text.replaceAll(',', '')
}

/** An amount as people and services write it, "1,250.00", "£12,50" or "10%"; undefined for what is none, such as "POA". */
export function readAmount(value: unknown): number | undefined {
  const amount = parseFloat(withPoint(String(value ?? '')))
  return Number.isFinite(amount) ? amount : undefined
}

/** The same for what may be any text: undefined where more than the number stands, as in "12 cups". */
export function readNumber(value: unknown): number | undefined {
  const text = withPoint(String(value ?? ''))
  return text === '' || Number.isNaN(Number(text)) ? undefined : Number(text)
}

/** 100 times an amount, without the dust of binary fractions: 1.15 gives 115, not 114.99999999999999. */
export function timesHundred(amount: number): number {
  return Number((amount * 100).toFixed(6))
}

/** The number of whole hundredths, as payment services take amounts. */
export function hundredths(amount: number): number {
  return Math.round(timesHundred(amount))
}

/** Rounded to hundredths, and to whole units in a currency that has nothing smaller. */
export function inCents(amount: number): number {
  const isWhole = String(currency().decimal_places) === '0'
  return isWhole ? Math.round(timesHundred(amount) / 100) : hundredths(amount) / 100
}

/** Amounts as texts, in the currency of the business. Screens show prices with `formatPriceWithSymbol`. */
export const prices = {
  /** Codes and symbols. The first match counts, so "$" is always USD. */
  currencies: [
    ['GBP', '&pound;'],
    ['USD', '$'],
    ['EUR', '&euro;'],
    ['JPY', '&yen;'],
    ['CHF', 'CHF'],
    ['AUD', 'A$'],
    ['MYR', 'RM'],
    ['ZMK', 'ZMK'],
    ['CAD', '$'],
    ['CZK', 'Kč'],
    ['DKK', 'Kr'],
    ['HKD', '$'],
    ['HUF', 'Ft'],
    ['ILS', '₪'],
    ['MXN', '$'],
    ['NOK', 'Kr'],
    ['NZD', '$'],
    ['PHP', '₱'],
    ['PLN', 'zł'],
    ['SGD', '$'],
    ['SEK', 'kr'],
    ['TWD', 'NT$'],
    ['THB', '฿'],
    ['AED', 'AED'],
    ['BGN', 'лв'],
    ['BHD', 'BD'],
    ['IQD', 'IQD'],
    ['JOD', 'JOD'],
    ['KES', 'KSh'],
    ['LBP', 'LBP'],
    ['PKR', 'Rs'],
    ['SAR', 'SAR'],
    ['SLL', 'Le'],
    ['TRY', 'TRY'],
    ['TZS', 'TZS'],
    ['INR', 'INR'],
    ['NGN', '₦'],
    ['GHS', 'GHS'],
    ['ZAR', 'ZAR'],
    ['NZD', 'NZD'],
    ['CAD', 'CAD'],
    ['MXN', 'MXN'],
    ['SEK', 'SEK'],
    ['COP', 'COP'],
    ['BWP', 'BWP'],
    ['DKK', 'DKK'],
    ['NOK', 'NOK'],
    ['MVR', 'MVR'],
    ['BSD', 'BSD'],
    ['BYN', 'BYN'],
    ['BDT', 'Tk'],
    ['BRL', 'R$'],
    ['BBD', '$'],
    ['XCD', '$'],
    ['JMD', 'J$'],
    ['TTD', 'TT$'],
    ['RWF', 'FRw'],
  ] as [code: string, symbol: string][],

  getCurrencyCodeFromSymbol(symbol: unknown): string | false {
    return prices.currencies.find((row) => row[1] === symbol)?.[0] ?? false
  },

  getCurrencySymbolFromCode(code: unknown): string | false {
    return prices.currencies.find((row) => row[0] === code)?.[1] ?? false
  },

  getCurrencyCode(): string | false {
    const { iso, symbol } = currency()
    if (iso) return iso
    // The business may have the sign itself, "£", where the table has "&pound;".
    const sign = symbolText()
    const alike = prices.currencies.filter((row) => stringTools.decodeSpecialHtml(row[1]) === sign)
    // Canada and Mexico have a "$" of their own. Codes begin with the country: "CAD".
    const own = alike.find(([code]) => code.startsWith(String(state.json_AboutInfo?.app_country_code)))
    return own?.[0] ?? prices.getCurrencyCodeFromSymbol(alike[0]?.[1] ?? symbol)
  },

  /** The price as screens show it, as plain text: "£1,045.50", "-£3.00". */
  formatPriceWithSymbol(amount: number | string): string {
    const price = prices.formatPriceForDisplay(readAmount(amount) ?? amount)
    return price.startsWith('-') ? `-${symbolText()}${price.slice(1)}` : symbolText() + price
  },

  /**
   * For services and calculations: the amount with the currency's number of decimals and a point. Without decimals the
   * point stays: "12.".
   */
  add_point_value(amount: number | string): string {
    if (amount === '') return ''
    const rounded = String(hundredths(Number(amount)) / 100)
    const places = currency().decimal_places
    const [whole, decimals = ''] = rounded.split('.')
    if (decimals && !places) return rounded
    const count = Number(places) || 0
    return `${whole}.${decimals.slice(0, count).padEnd(count, '0')}`
  },

  /** For screens that write the symbol elsewhere: the price with the currency's separators but without its symbol. */
  formatPriceForDisplay(price: number | string): string {
    const { decimal_places, decimal_separator, thousands_separator } = currency()
    const places = Number(decimal_places ?? NaN)
    const amount = Number(prices.remove_thousand_seperator(price))
    const [whole = '', decimals] = amount.toFixed(places >= 0 ? places : 2).split('.')
    const grouped = whole.replace(/\d(?=(\d{3})+$)/g, (digit) => digit + (thousands_separator ?? ''))
    return decimals ? grouped + (decimal_separator || '.') + decimals : grouped
  },

  /** For old patches: `formatPriceForDisplay`. */
  apply_display_separators(price: number | string): string {
    return prices.formatPriceForDisplay(price)
  },

  remove_thousand_seperator(value: number | string): string {
    return String(value).replaceAll(',', '')
  },

  /** For old patches: gives the value back, as `formatPriceForDisplay` alone adds separators. */
  add_thousand_separator<T>(value: T): T {
    return value
  },

  zeroPadding(text: number | string, length?: number): string {
    return String(text).padStart(typeof length === 'number' ? length : 2, '0')
  },

  /** The price of a menu item, 0 when the menu doesn't have it. */
  getPriceFromItemId(id: number | string): number | string {
    const item = state.json_MenuInfo?.find((one) => String(one.id) === String(id))
    return item?.price ?? 0
  },
}
