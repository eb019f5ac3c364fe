/** What stamp cards, coupons and other features use of loyalty tabs. */
export { HtmlHelper } from './htmlHelper.ts'
export { SecurityHelper } from './redeemChecks.ts'
export { FormatHelper } from './wording.ts'
export { scanOnTap, scanText } from './scanButton.ts'
