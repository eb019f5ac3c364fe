export { payment } from './payment.ts'
export { paypal } from './paypal.ts'
export type { PaymentAddress } from '../addresses/index.ts'
export type { PaymentGateway, PaymentMethod, PaypalItem, PaypalOptions, PurchaseData } from './types.ts'
