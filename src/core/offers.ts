/**
 * Functions of features for code that can't import them: from a storey above, or when the app may not have the
 * feature. Always asked with `?.`: `offers.updateShippingCost?.()`.
 */
export interface Offers {
  // Ordering.
  updateShippingCost(): void
}

export const offers: Partial<Offers> = {}
