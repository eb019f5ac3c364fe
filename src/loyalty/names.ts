import { publish } from '../core/publish.ts'
import { FormatHelper } from './formatHelper.ts'
import { loyaltyData } from './loyaltyData.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'

export function publishNames(): void {
  publish({ LOYALTY_REPOSITORY, FormatHelper })
  publish(loyaltyData)
}
