import { CalcPointsHelper } from './calcPointsHelper.ts'
import { CommunicateHelper } from './communicateHelper.ts'

/** What each loyalty tab has of its own, under the names by which patches replace it. */
export const loyaltyHelpers = { CommunicateHelper, CalcPointsHelper }
