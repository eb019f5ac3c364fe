export { shipping, ShippingCosts } from './cart/shipping.ts'
export { gatewayOf } from './checkout/gateway.ts'
