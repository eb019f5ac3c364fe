import { registry } from '../core/registry.ts'
import { alerts } from './alerts.ts'
import { whileMasked } from './whileMasked.ts'

/**
 * Does what needs the code of a tab type: at once, but on a phone's first start that code may still be on its way.
 *
 *     withCode('loyalty', () => calls.CreateLoyaltyPanel?.(title, tabId, false))
 */
export function withCode(type: string, step: () => void): void {
  if (registry.lacks(type)) void fetchFirst(type, step)
  else step()
}

async function fetchFirst(type: string, step: () => void): Promise<void> {
  if (await whileMasked(registry.loadFor([type]))) step()
  else alerts.alertConnectionError()
}
