export { hundredths, inCents, readAmount } from './cart/amounts.ts'
export { shipping, ShippingCosts } from './cart/shipping.ts'
export { gatewayMethods, gatewayOf, noAddresses } from './checkout/gateway.ts'
