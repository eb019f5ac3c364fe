import { Braintree } from './braintree.ts'
import { Checkout } from './checkout.ts'
import { PrepareCheckout } from './prepareCheckout.ts'
import { Purchase } from './purchase.ts'
import { SelectMethod } from './selectMethod.ts'

/** The parts of a payment. Each is made through this record, so that a patch can replace it. */
export const payment = { PrepareCheckout, SelectMethod, Purchase, Checkout, Braintree }
