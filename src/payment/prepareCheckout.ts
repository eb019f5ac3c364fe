import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import type { PaymentAddress } from '../addresses/index.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { localiseText } from '../ui/localiseText.ts'
import { payment } from './payment.ts'
import { canBeOffered, canBeUsed, rememberMethod } from './selectMethod.ts'
import type { PaymentGateway, PaymentMethod } from './types.ts'
import { orderAddress } from './userAddress.ts'

interface CheckoutOptions {
  callingModule?: 'cart' | 'basket' | undefined
  /** A collection needs no delivery address. */
  orderType?: string | undefined
  paymentMethods: readonly PaymentMethod[]
  gateway?: PaymentGateway | false | undefined
  /** Asks for the delivery address, whatever the gateway needs. */
  requestAddress?: boolean | undefined
  /** Gets the chosen method when nothing more is to be asked; not when the user cancels. */
  successFn?: ((method: PaymentMethod) => void) | undefined
}

/** Asks what has to be known before an order is paid: the method, then the addresses that it needs, one after another. */
export class PrepareCheckout {
  selectedMethod: PaymentMethod | undefined
  deliveryAddress: PaymentAddress | undefined
  billingAddress: PaymentAddress | undefined
  requestAddress: boolean
  requestBillingAddress = false
  readonly hideTabbar = state.mainApp?.tabBar.isVisible() ?? false
  private readonly options: CheckoutOptions
  private readonly customer = userSession.getUserId()

  constructor(options: CheckoutOptions) {
    this.options = options
    orderAddress.entered = undefined
    const { paymentMethods, gateway, requestAddress = false } = options
    const [only, ...others] = paymentMethods
    if (only && others.length === 0) {
      this.selectedMethod = only
      rememberMethod(only)
    }
    this.requestAddress = requestAddress
    if (gateway && gateway.type === 'sdk_braintree') {
      this.requestAddress = true
      this.requestBillingAddress = Number(gateway.requires_billing_address ?? 0) !== 0
    }
  }

  init(): void {
    const { selectedMethod: only } = this
    if (only ? canBeUsed(only) : this.options.paymentMethods.some(canBeOffered)) this.next()
    else tellUnpayable()
  }

  next(): void {
    const { selectedMethod: method, hideTabbar } = this
    const { callingModule, paymentMethods, successFn } = this.options
    if (this.hasCustomerLeft()) return
    if (!method) {
      const successFn = (method: PaymentMethod) => this.setSelectedMethod(method)
      new payment.SelectMethod({ callingModule, paymentMethods, hideTabbar, successFn }).init()
    } else if (this.needsDeliveryAddress(method)) void this.askDeliveryAddress()
    else if (this.needsBillingAddress(method)) void this.askBillingAddress()
    else successFn?.(method)
  }

  setSelectedMethod(method: PaymentMethod): void {
    this.selectedMethod = method
    this.next()
  }

  selectDeliveryAddress(address: PaymentAddress): void {
    this.deliveryAddress = address
    // Only the shop sends to the address typed here: the food cart has one of its own, and has checked it.
    if (this.options.callingModule === 'basket') orderAddress.entered = address
    this.next()
  }

  selectBillingAddress(address: PaymentAddress): void {
    this.billingAddress = address
    this.next()
  }

  /** Another window may have logged somebody else in. A visitor who logs in goes on with the order. */
  private hasCustomerLeft(): boolean {
    return this.customer !== null && this.customer !== userSession.getUserId()
  }

  private needsDeliveryAddress(method: PaymentMethod): boolean {
    const isCollection = this.options.orderType?.toLowerCase() === 'collection'
    const skips = method.skipInAppDeliveryAddress || paypalAsksItself(method)
    return this.requestAddress && !this.deliveryAddress && !isCollection && !skips
  }

  private needsBillingAddress(method: PaymentMethod): boolean {
    const skips = method.skipInAppBillingAddress || paypalAsksItself(method)
    return this.requestBillingAddress && !this.billingAddress && method.ref === 'gateway' && !skips
  }

  private async askDeliveryAddress(): Promise<void> {
    const screen = await fetchScreen(import('./addressForms.ts'))
    const successFn = (address: PaymentAddress) => this.selectDeliveryAddress(address)
    if (screen && !this.hasCustomerLeft())
      await new screen.addressForms.Address({ hideTabbar: this.hideTabbar, successFn }).init()
  }

  private async askBillingAddress(): Promise<void> {
    const screen = await fetchScreen(import('./addressForms.ts'))
    const successFn = (address: PaymentAddress) => this.selectBillingAddress(address)
    if (screen && !this.hasCustomerLeft())
      await new screen.addressForms.BillingAddress({ hideTabbar: this.hideTabbar, successFn }).init()
  }
}

/** Before anything is asked: the business takes only what its phone app can do, or nothing at all. */
function tellUnpayable(): void {
  const message = 'paying is not possible here. please use our phone app or contact us.'
  alerts.alertSorry(
    localiseText.getText(`alert-cart-payment|text|${message}`, { case: 'sentence', escape: 'html' }),
  )
}

/** On iPhones the method itself says what it needs. */
function paypalAsksItself({ subType }: PaymentMethod): boolean {
  const shell = platformInfo.getNativeOS()
  return subType === 'paypal' && (!shell || shell === platformInfo.ANDROID)
}
