import type { PaymentAddress } from '../addresses/index.ts'
import type { Once } from '../ui/unanswered.ts'

/** A way to pay that a checkout offers. */
export interface PaymentMethod {
  ref: 'paypal' | 'paypal_card' | 'gateway' | 'cash' | 'phone'
  title: string
  /** A service charge in percent. */
  fee?: string | number | null | undefined
  /** The type of the gateway behind it. */
  type?: string | undefined
  subType?: 'paypal' | 'card' | undefined
  /** Cards that the gateway takes, such as "visa". */
  cards?: readonly string[] | undefined
  skipInAppDeliveryAddress?: boolean | undefined
  skipInAppBillingAddress?: boolean | undefined
}

/** The card gateway that the owner has set on a tab. */
export interface PaymentGateway {
  /** None: there is nothing to pay with. */
  id: string | number | null
  /** "sdk_braintree" pays in the phone's own sheet, any other on a page of the gateway. */
  type?: string | undefined
  title: string
  cards: readonly string[]
  transaction_fee?: string | number | null | undefined
  requires_billing_address?: unknown
  requires_threedsecurity?: unknown
}

/** What is paid for, as a card gateway gets it. Money is in whole hundredths. */
export interface PurchaseData {
  /** The order or action on the server that waits for this payment. */
  action_id: string | number
  items: readonly {
    id?: number | undefined
    category?: string | undefined
    title: string
    price: number
    qty: number
    note?: string | undefined
  }[]
  fees?: readonly { title: string; ref: string; type: 'fixed'; value: number }[] | undefined
  delivery?:
    | {
        type?: 'delivery' | 'collection' | undefined
        address?: PaymentAddress | null | undefined
        price?: number | undefined
      }
    | null
    | undefined
  currency: string | false
  price: number
  payment?:
    | { gateway_id?: string | number | false | null | undefined; address?: PaymentAddress | undefined }
    | null
    | undefined
  user?:
    | {
        id?: string | number | undefined
        firstname?: string | undefined
        lastname?: string | undefined
        address?: PaymentAddress | undefined
      }
    | undefined
  device?: { uuid: string; deviceToken?: string | undefined } | undefined
}

export interface PaypalItem {
  name: string
  /** In the currency's own units; negative for a discount. */
  amount: string | number
  qty?: number | undefined
  desc?: string | undefined
  num?: string | number | undefined
}

export interface PaypalOptions {
  currency?: string | false | undefined
  /** "card" opens PayPal on its page for cards. */
  paymentType?: 'paypal' | 'card' | undefined
  items?: readonly PaypalItem[] | false | undefined
  /** One line, in place of `items`. */
  itemName?: string | false | undefined
  itemAmount?: string | number | false | undefined
  /** Where the order is sent. */
  address?: PaymentAddress | false | undefined
  /** The server's id of what is paid for. */
  custom?: string | number | false | undefined
  desc?: string | false | undefined
  location_id?: string | number | false | undefined
  /** Runs once when the payment is complete; not in the web app, whose page PayPal replaces. */
  callback?: ((token: string) => void) | false | undefined
  /** What completes a payment of the web app after its return. */
  callback_reference?: 'cart_pay_complete' | 'basket_paypalSuccess' | 'submitBooking' | false | undefined
  /** Entries of the local store that this completion needs. */
  keptForReturn?: Readonly<Record<string, string>> | undefined
  payment_action_type?: string | false | undefined
  /** Before the same is sent once more, the service is asked what became of this payment. */
  once?: Once | undefined
  /** The units of cart or basket that it pays. What comes into them meanwhile is for the next order. */
  paid?: readonly object[] | undefined
}
