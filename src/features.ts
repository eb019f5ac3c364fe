import type { FeatureSource } from './core/registry.ts'

/**
 * The areas of features, in the order in which they are asked, and the tab types that need each. A feature whose parts
 * another one uses is needed for that one's types, too.
 */
export const features: readonly FeatureSource[] = []
