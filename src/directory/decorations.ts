import { state } from '../core/state.ts'
import { stringTools } from '../core/tools/string.ts'
import { iconAddress } from '../shell/appearance/tabStyles.ts'
import { cssUrl } from '../ui/cssUrl.ts'

const KILOMETRES_PER_MILE = 1.60934

/** What listings and categories hold in place of raw values once they are kept: markup and display texts. */
export const decorations = {
  /** The icon of a category. */
  categoryIcon(icon: unknown): string {
    const path = String(icon ?? '')
    const box = 'width: 30px; height: 30px; margin-top: 15px'
    if (!path) return ''
    if (!path.startsWith('http')) return localIcon(path, box)
    const source = stringTools.escapeHtml(path)
    return `<div class="prefr_item_img_nobg" style="${box}"><img src="${source}" width="30" height="30" alt=""></div>`
  },

  /** The icon of a listing. */
  listingIcon(icon: unknown): string {
    const path = String(icon ?? '')
    const box = 'width: 60px; height: 60px; margin-top: 0; margin-left: 0'
    if (!path) return ''
    if (!path.startsWith('http')) return localIcon(path, `${box}; margin-right: 0`)
    return element(
      'prefr_item_img_nobg',
      `${box}; margin-right: 3px; background: ${cssUrl(path)} 50% / cover no-repeat`,
    )
  },

  /** The distance as text: from miles, in the unit of the business. Empty when the distance is not known. */
  distance(miles: unknown): string {
    const isMetric = Boolean(state.json_AboutInfo?.units_distance_metric)
    const distance = isMetric ? (Number(miles) * KILOMETRES_PER_MILE).toFixed(1) : String(miles)
    const isKnown = Number(distance) > 0 && Number(distance) !== 1000
    return isKnown ? `${distance} ${isMetric ? 'km' : 'miles'}` : ''
  },

  voucherMark(flag: unknown): string {
    return flag === 'true'
      ? '<img class="directory_voucher" src="./images/directory_voucher.png" alt="">'
      : ''
  },
}

/** A mask: an icon of the builder's, or else a file beside the player's page. */
function localIcon(path: string, box: string): string {
  const address = iconAddress(path).replace(/^\//, './')
  return element('prefr_item_img', `${box}; -webkit-mask: ${cssUrl(address)} 0 0 / 100% 100%`)
}

function element(cls: string, style: string): string {
  return `<div class="${cls}" style="${stringTools.escapeHtml(style)}"></div>`
}
