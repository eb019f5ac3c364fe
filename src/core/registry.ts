import { calls } from './calls.ts'
import type { Feature, TabType } from './feature.ts'
import { own } from './own.ts'
import { errors } from './errors.ts'
import type { Tab } from './types.ts'

/** One line of `features.ts`. */
export interface FeatureSource {
  name: string
  /** Tab types that it shows; 'common' for a feature that every app can reach. */
  types: readonly string[] | 'common'
  /** Features whose parts it uses: they are fetched and asked along with it. */
  needs?: readonly string[]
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
    return registry.loadFor([])
  },

  /**
   * Fetches the code for these tab types, besides what every app has. False when some of it could not be had: the tabs
   * must not be processed then.
   */
  loadFor(types: Iterable<string>): Promise<boolean> {
    const wanted = new Set(types)
    return loadAll(
      withNeeds(entries.filter(({ types: own }) => own === 'common' || own.some((type) => wanted.has(type)))),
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

  /** Calls into a feature. A failure is reported and gives undefined: one feature must not stop the app. */
  ask<T>(question: () => T): T | undefined {
    try {
      return question()
    } catch (error) {
      errors.report(error)
      return undefined
    }
  },

  /** Tells every feature of the tabs that it is for. */
  prefetch(tabs: readonly Tab[]): void {
    for (const { types, feature } of entries) {
      const isOwn = (type: string) =>
        (types !== 'common' && types.includes(type)) || own(feature?.tabTypes, type) !== undefined
      const ownTabs = tabs.filter((tab) => isOwn(tab.name))
      if (ownTabs.length > 0) registry.ask(() => feature?.prefetch?.(ownTabs))
    }
  },

  /** How a tab type is shown; undefined for one that no feature here knows. */
  tabTypeOf(type: string): TabType | undefined {
    for (const { tabTypes } of registry.features()) {
      const found = own(tabTypes, type)
      if (found) return found
    }
    return undefined
  },
}

/** The given features and all that they need, in the order of `features.ts`. */
function withNeeds(wanted: readonly Entry[]): Entry[] {
  const found = new Set<Entry>()
  const add = (entry: Entry) => {
    if (found.has(entry)) return
    found.add(entry)
    for (const name of entry.needs ?? []) {
      const needed = entries.find((one) => one.name === name)
      if (needed) add(needed)
    }
  }
  wanted.forEach(add)
  return entries.filter((entry) => found.has(entry))
}

async function loadAll(wanted: readonly Entry[]): Promise<boolean> {
  const loaded = await Promise.all(wanted.map(load))
  return loaded.every(Boolean)
}

function load(entry: Entry): Promise<boolean> {
  entry.loading ??= entry.load().then(
    ({ feature }) => {
      registry.ask(() => feature.publish?.())
      Object.assign(calls, feature.calls)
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
