import type { Feature, WidgetType } from './feature.ts'
import { offers } from './offers.ts'
import type { Tab } from './types.ts'

/** One line of `features.ts`. */
export interface FeatureSource {
  /** Tab types whose screens need it; 'every' for what each app can reach. */
  types: readonly string[] | 'every'
  load(): Promise<{ feature: Feature }>
}

interface Entry extends FeatureSource {
  loading?: Promise<boolean> | undefined
  feature?: Feature
}

let entries: Entry[] = []

/** The areas of features: which tab types need them, and whose code is here. */
export const registry = {
  /** Called once, with the lines of `features.ts`. */
  use(sources: readonly FeatureSource[]): void {
    entries = sources.map((source) => ({ ...source }))
  },

  /** Fetches what every app can reach. */
  loadCommon(): Promise<boolean> {
    return loadAll(entries.filter((entry) => entry.types === 'every'))
  },

  /**
   * Fetches the code for these tab types, besides what every app has. False when some of it could not be had: the tabs
   * must not be processed then.
   */
  loadFor(types: Iterable<string>): Promise<boolean> {
    const wanted = new Set(types)
    return loadAll(
      entries.filter(({ types: own }) => own === 'every' || own.some((type) => wanted.has(type))),
    )
  },

  /** Fetches everything: a patch may replace any name. */
  loadEverything(): Promise<boolean> {
    return loadAll(entries)
  },

  /** The features whose code is here, in the order of `features.ts`, whichever came first. */
  features(): Feature[] {
    return entries.flatMap((entry) => entry.feature ?? [])
  },

  /** Tells every feature of the tabs that it is for. */
  prefetch(tabs: readonly Tab[]): void {
    for (const { types, feature } of entries) {
      const isOwn = (type: string) =>
        (types !== 'every' && types.includes(type)) || Object.hasOwn(feature?.widgets ?? {}, type)
      const own = tabs.filter((tab) => isOwn(tab.name))
      if (own.length === 0) continue
      try {
        feature?.prefetch?.(own)
      } catch (error) {
        console.warn('The data of some tabs could not be asked for', error)
      }
    }
  },

  /** Who shows a tab type; undefined for a type that no feature here knows. */
  featureOf(type: string): Feature | undefined {
    return registry.features().find(({ widgets }) => widgets && Object.hasOwn(widgets, type))
  },

  widgetOf(type: string): WidgetType | undefined {
    return registry.featureOf(type)?.widgets?.[type]
  },
}

async function loadAll(wanted: Entry[]): Promise<boolean> {
  const loaded = await Promise.all(wanted.map(load))
  return loaded.every(Boolean)
}

function load(entry: Entry): Promise<boolean> {
  entry.loading ??= entry.load().then(
    ({ feature }) => {
      feature.publish?.()
      Object.assign(offers, feature.offers)
      entry.feature = feature
      return true
    },
    (error: unknown) => {
      console.warn('A part of the app could not be loaded', error)
      entry.loading = undefined
      return false
    },
  )
  return entry.loading
}
