import { registry } from '../core/registry.ts'
import { patience } from '../core/request.ts'
import { tellOfMissingCode } from './fetchScreen.ts'
import { whileMasked } from './whileMasked.ts'

/**
 * Does what needs the code of a tab type, or of a feature in `common.ts`: at once, but on a phone's first start that code may
 * still be on its way. When it can't be had, the user is told, and `giveUp` takes back what was done already.
 *
 *     withCode('loyalty', () => calls.openLoyaltyTab?.(title, tabId, false))
 */
export function withCode(type: string, step: () => void, giveUp?: () => void): void {
  if (registry.lacks(type)) void fetchFirst(type, step, giveUp)
  else step()
}

async function fetchFirst(type: string, step: () => void, giveUp?: () => void): Promise<void> {
  if (await whileMasked(registry.loadFor([type], patience))) {
    step()
    return
  }
  giveUp?.()
  tellOfMissingCode()
}
