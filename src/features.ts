import type { FeatureSource } from './core/registry.ts'

/**
 * The areas of features, in the order in which they are asked, and the tab types that need each. A feature whose parts
 * another one uses is needed for that one's types, too.
 */
export const features: readonly FeatureSource[] = [
  everywhere('tools'),
  everywhere('dates'),
  everywhere('browser'),
  everywhere('share'),
  everywhere('account'),
  everywhere('home'),
  everywhere('about'),
  everywhere('preferences'),
  everywhere('content'),
  { types: ['menu'], load: () => import('./ordering/feature.ts') },
  { types: ['gallery'], load: () => import('./gallery/feature.ts') },
  { types: ['loyalty'], load: () => import('./loyalty/feature.ts') },
  {
    types: ['directory', 'directoryList', 'directoryHead'],
    load: () => import('./directory/feature.ts'),
  },
  { types: [], load: () => import('./ui/controls.ts') },
]

function everywhere(name: keyof typeof import('./everywhere.ts')): FeatureSource {
  return { types: 'every', load: async () => ({ feature: (await import('./everywhere.ts'))[name] }) }
}
