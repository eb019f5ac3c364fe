import type { Feature } from '../core/feature.ts'
import { publishModule } from '../core/publish.ts'
import { addressForms } from './addressForms.ts'
import { cardForms } from './creditCard.ts'

/** The forms of a payment, which come at their first use, under their names for patches. */
export const feature: Feature = {
  publish() {
    publishModule('payment', addressForms)
    publishModule('payment', cardForms)
  },
}
