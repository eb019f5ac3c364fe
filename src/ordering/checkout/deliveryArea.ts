import { html } from 'lit-html'
import { userAddresses } from '../../addresses/index.ts'
import { isRecord } from '../../core/isRecord.ts'
import { local } from '../../core/local.ts'
import { jsonOf } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import { prices } from '../../core/prices.ts'
import { Component } from '../../screen/component.ts'
import { loginAjax } from '../../services/ajax.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { ModalActionSheet } from '../../ui/modalActionSheet.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import { cart } from '../cart/cart.ts'
import { fulfilment } from '../cart/fulfilment.ts'
import type { DeliveryArea } from '../types.ts'
import { goOnToPayment } from './checkout.ts'

type Address = NonNullable<ReturnType<typeof userAddresses.getPrimaryDeliveryAddress>>

const label = localiseText.from('user-address', { case: 'title' })
/** The words for refused deliveries stand among those for small orders. */
const refusal = 'alert-cart-minimum-order'

/** Counts what puts an end to what is known of the area: an answer to an earlier question is about another address. */
let changes = 0
let isLoading = false
/** Address and area before the last change of address. */
let former: { address: Address | null; area: DeliveryArea | null } = { address: null, area: null }

/** Where the business delivers, and what that costs. */
export const deliveryArea = {
  /** Asks for the area that serves the logged-in customer, unless it is known. */
  async cartLoadDeliveryArea(force = false): Promise<void> {
    if (isLoading || (cart.deliveryArea && !force)) return
    isLoading = true
    const before = changes
    // The server goes by the address that it has.
    await userAddresses.saved
    await loginAjax.ajax({
      url: `${settings.serviceURL}getDeliveryArea.php`,
      showMask: false,
      onSuccess: ({ area }) => {
        if (before !== changes || !isArea(area)) return
        cart.deliveryArea = area
        cart.changed()
      },
    })
    isLoading = false
  },

  /** It was that of another address, or of somebody else's: asks anew. */
  forget(): void {
    changes++
    isLoading = false
    cart.deliveryArea = null
    cart.changed()
    void deliveryArea.cartLoadDeliveryArea()
  },

  /** Delivery was chosen: asks where to, and whether the business delivers there. */
  askForAddress(): void {
    if (!userAddresses.deliveryAddressHasLatLon()) {
      pickAddress()
      return
    }
    new ModalActionSheet({
      title: label('title|delivery address'),
      items: [
        new Component({ cls: 'cart_type_note', content: html`${userAddresses.getPrimaryAddressString()}` }),
      ],
      buttons: [
        { title: html`${label('button|use this address')}`, ref: 'current', onTap: () => void useCurrent() },
        { title: html`${label('button|edit address')}`, ref: 'change', onTap: () => pickAddress() },
      ],
    })
  },

  /**
   * Whether the business delivers to the customer's address; true for orders that are not delivered, null when it can't be
   * found out. The customer is told. At a checkout that goes on to payment if the customer would rather collect.
   */
  async check({ isCheckout = false } = {}): Promise<boolean | null> {
    if (cart.fulfilment !== 'delivery') return true
    const known = cart.deliveryArea
    cart.deliveryArea = null
    const asked = ++changes
    const position = userAddresses.getDeliveryAddressLatLon()
    const form = {
      appcode: settings.appcode,
      postcode: userAddresses.getDeliveryAddressPostcode() ?? null,
      locationId: local.getItem('takeaway_locationID'),
      lat: position?.lat ?? null,
      lon: position?.lon ?? null,
    }
    const address = `${settings.serviceURL}sendOrderDeliveryArea.php`
    const reply = jsonOf(await waitingRequest(address, { form, timeout: 3000 }, ''))
    if (asked !== changes) return null
    // Without an answer the cart goes on showing the price that it had.
    if (!isRecord(reply) || typeof reply.match !== 'boolean') cart.deliveryArea = known
    if (reply === undefined) {
      alerts.alertConnectionError(108, tellUnchecked)
      return null
    }
    const match = isRecord(reply) ? reply.match : undefined
    if (typeof match !== 'boolean') {
      tellUnchecked()
      return null
    }
    if (match && isRecord(reply) && isArea(reply.area)) cart.deliveryArea = reply.area
    if (!match) offerCollection(isCheckout)
    cart.changed()
    return match
  },

  /** For patches: asks whether an address may change the price of the delivery. */
  showDeliveryCostChangeAlert({
    onSuccess,
    onCancel,
  }: { onSuccess?: (() => void) | null; onCancel?: (() => void) | null } = {}): void {
    const costOf = (area: DeliveryArea | null) => prices.formatPriceWithSymbol(area?.deliveryCost ?? 0)
    const change = `from ${costOf(former.area)} to ${costOf(cart.deliveryArea)}`
    new alerts.MessageBox({
      title: 'Delivery price change',
      message: `Delivery price was changed for new delivery address ${change}. Are you applying this change?`,
      buttons: [
        { text: 'Ok', itemId: 'ok' },
        { text: 'Cancel', itemId: 'cancel' },
      ],
      callback: (answer) => (answer === 'ok' ? onSuccess : onCancel)?.(),
    })
  },

  /** For patches: goes back to the address before the last change. */
  revertUserAddressChange(): void {
    const { area, address } = former
    if (!area) return
    cart.deliveryArea = { ...area }
    former = { address, area: null }
    if (address) userAddresses.setPrimaryDeliveryAddress(address)
    cart.changed()
  },
}

function pickAddress(): void {
  const area = cart.deliveryArea
  void userAddresses.showDeliveryAddressPicker({
    callback: (_address, before) => void useAddress(before, area),
  })
}

function useCurrent(): Promise<void> {
  return useAddress(userAddresses.getPrimaryDeliveryAddress(), cart.deliveryArea)
}

async function useAddress(address: Address | null, area: DeliveryArea | null): Promise<void> {
  former = { address, area: area && { ...area } }
  if ((await deliveryArea.check()) !== true) return
  fulfilment.applyToOrder()
  cart.changed()
}

function isArea(area: unknown): area is DeliveryArea {
  return isRecord(area) && 'deliveryCost' in area
}

function tellUnchecked(): void {
  alerts.alert('Error', 'Unable to validate delivery address, please try again later.')
}

function offerCollection(isCheckout: boolean): void {
  const { collection } = fulfilment.enabledTypes()
  new alerts.MessageBox({
    title: localiseText.getText(`${refusal}|title|unable to deliver`, { case: 'title' }),
    message: localiseText.getText(`${refusal}|text|your address is outside of our current delivery range`, {
      case: 'sentence',
    }),
    buttons: [
      ...(collection ? [{ text: 'Collect Instead', itemId: 'collection' }] : []),
      alerts.MessageBox.B_CANCEL,
    ],
    callback: (ref) => {
      fulfilment.selectDeliveryType({ ref }, { deliveryUnable: true })
      if (ref !== 'collection' || !isCheckout) return
      fulfilment.applyToOrder()
      goOnToPayment()
    },
  })
}
