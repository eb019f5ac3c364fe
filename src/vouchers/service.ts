import { deviceId } from '../core/device.ts'
import { patience, request, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { userSession } from '../services/session.ts'

/** The server's script for each kind of voucher. */
export type Service = 'appCouponData.php' | 'loyaltycardData.php'

/** Sends a request for a tab's coupons or stamp cards, in the name of this phone and of its user. */
export function askVouchers(
  service: Service,
  tabId: string,
  fields: Record<string, unknown>,
  query: Record<string, unknown> = {},
): Promise<Reply> {
  const { appcode, serviceURL } = settings
  return request(serviceURL + service, {
    query,
    form: { appcode, tabId, userId: userSession.getUserId(), uuid: deviceId(), ...fields },
    headers: { 'X-Requested-With': 'XMLHttpRequest' },
    timeout: patience,
  })
}
