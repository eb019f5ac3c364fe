/** Reviews, for whatever a feature shows that people may review. */
export { reviews } from './reviews/reviews.ts'
export type { ReviewModule } from './reviews/reviews.ts'
