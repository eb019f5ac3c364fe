import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import type { Tab } from '../../core/types.ts'
import type { PaymentGateway } from '../../payment/index.ts'

/** The card gateway that the owner has set on a tab. Only the first one counts. */
export function gatewayOf(tab: Tab | undefined): PaymentGateway | false {
  const gateways = readJson(tab?.payment_gateways)
  const first: unknown = Array.isArray(gateways) ? gateways[0] : undefined
  return isRecord(first) && { id: null, title: 'Card', cards: [], ...first }
}
