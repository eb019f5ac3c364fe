import type { PaymentAddress } from '../addresses/index.ts'
import { isRecord } from '../core/isRecord.ts'
import { jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { userSession } from '../services/session.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import type { PurchaseData } from './types.ts'
import { getUserAddress, orderAddress, storedAddress } from './userAddress.ts'

/** What a card gateway is to be paid for. The server gives it an id and says which gateway takes the payment. */
export class Purchase {
  private id: string | number | false = false
  private gatewayType: unknown
  private purchaseData: PurchaseData

  constructor({ purchaseData }: { purchaseData: PurchaseData }) {
    this.purchaseData = purchaseData
  }

  getId(): string | number | false {
    return this.id
  }

  getGateway_type(): unknown {
    return this.gatewayType
  }

  getPurchaseData(): PurchaseData {
    return this.purchaseData
  }

  getDeliveryAddress(): PaymentAddress | false {
    return this.purchaseData.delivery?.address ?? false
  }

  /** Uploads it with the addresses of this checkout. False when the server has not taken it. */
  async save(): Promise<boolean> {
    await this.selectDeliveryAddress()
    this.selectBillingAddress()
    const form = {
      appcode: settings.appcode,
      userId: userSession.getUserId() ?? '',
      purchaseDataJson: JSON.stringify(this.purchaseData),
    }
    const address = `${settings.serviceURL}sendPurchase.php`
    const reply = jsonOf(await waitingRequest(address, { form }, 'Please wait...'))
    if (!isRecord(reply) || reply.success !== true || !reply.purchase_id) return false
    this.id = reply.purchase_id as string | number
    this.gatewayType = reply.gateway_type
    return true
  }

  async selectDeliveryAddress(): Promise<void> {
    const address = orderAddress.entered ?? (await getUserAddress()) ?? storedAddress('deliveryAddress')
    const { delivery } = this.purchaseData
    if (address) this.purchaseData = { ...this.purchaseData, delivery: { ...delivery, address } }
  }

  selectBillingAddress(): void {
    const address = storedAddress('billingAddress')
    const { payment } = this.purchaseData
    if (address) this.purchaseData = { ...this.purchaseData, payment: { ...payment, address } }
  }
}
