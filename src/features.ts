import type { FeatureSource } from './core/registry.ts'

/**
 * The areas of features, in the order in which they are asked, and the tab types that need each. A feature whose parts
 * another one uses is needed for that one's types, too.
 */
export const features: readonly FeatureSource[] = [
  { types: 'every', load: () => import('./ui/dateFeature.ts') },
  { types: 'every', load: () => import('./account/feature.ts') },
  { types: 'every', load: () => import('./home/feature.ts') },
  { types: 'every', load: () => import('./about/feature.ts') },
  { types: 'every', load: () => import('./preferences/feature.ts') },
  { types: 'every', load: () => import('./content/feature.ts') },
  { types: [], load: () => import('./ui/controls.ts') },
]
