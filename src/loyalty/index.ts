/** What stamp cards, coupons and other features use of loyalty tabs. */
export { scanOnTap, scanText } from './scanButton.ts'
