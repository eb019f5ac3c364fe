export { shipping, ShippingCosts } from './cart/shipping.ts'
export { gatewayMethods, gatewayOf, noAddresses } from './checkout/gateway.ts'
