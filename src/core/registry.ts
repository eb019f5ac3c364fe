import { arrivals } from './arrivals.ts'
import { whenFree } from './blocked.ts'
import { calls, type Calls } from './calls.ts'
import { within } from './countdown.ts'
import type { Feature, TabType } from './feature.ts'
import { own } from './own.ts'
import { errors } from './errors.ts'
import type { Tab } from './types.ts'

/** One line of `features.ts`. */
export interface FeatureSource {
  name: string
  /** Tab types that it shows, or whose data it fetches. One that is no tab's lets `withCode` ask for it all the same. */
  types: readonly string[]
  /** Every app needs it, whatever its tabs. */
  isCommon?: boolean
  /** First screens are made of it: a new phone waits for it, and for no other that is common. */
  isFirst?: boolean
  /** The start of an app with these types needs it, whichever of them its first screens show. */
  isData?: boolean
  /** Features whose parts it uses: they are fetched and asked along with it. */
  needs?: readonly string[]
  load(): Promise<{ feature: Feature }>
}

interface Entry extends FeatureSource {
  loading?: Promise<boolean> | undefined
  feature?: Feature
  /** Whether the requests that it has begun for its tabs have ended. */
  hasFetched?: boolean
}

let entries: Entry[] = []

/** What features that arrive later are told at once. */
let tabsSoFar: readonly Tab[] = []
let isStanding = false

/** Calls that look for their feature whenever more code has come. */
let waiting: (() => void)[] = []

/** The areas of features: which tab types need them, and whose code is here. */
export const registry = {
  /** Called once, with the lines of `features.ts`. */
  use(sources: readonly FeatureSource[]): void {
    entries = sources.map((source) => ({ ...source }))
    tabsSoFar = []
    isStanding = false
    waiting = []
  },

  /** Fetches what every app can reach. */
  loadCommon(): Promise<boolean> {
    return registry.loadFor([])
  },

  /**
   * Fetches the code for these tab types, besides what every app has. False when some of it could not be had: the tabs
   * must not be processed then. Somebody who waits in front of the screen does so for `timeout` ms at most.
   */
  loadFor(types: Iterable<string>, timeout?: number): Promise<boolean> {
    return inTime(loadAll(entriesFor(types)), timeout)
  },

  /**
   * Fetches what the first screens of a new phone need: the code of the types that they show, and of the app's other tabs
   * no more than their data, for which they wait `patience` ms at most. False when they can't be shown.
   */
  async loadFirst(shown: Iterable<string> = [], patience = 0): Promise<boolean> {
    const all = entriesFor(tabsSoFar.map(({ name }) => name))
    const needed = loadAll(entriesFor(shown, 'isFirst'))
    await inTime(loadAll(all.filter(({ isData }) => isData)), patience)
    return needed
  },

  /** Whether the app has a type whose code is still to come: that of a tab, or of a feature that every app can reach. */
  lacks(type: string): boolean {
    const isInApp =
      tabsSoFar.some(({ name }) => name === type) ||
      entries.some(({ isCommon, types }) => isCommon && types.includes(type))
    return isInApp && entriesFor([type], 'isFirst').some(({ feature }) => !feature)
  },

  /** Calls a function of a feature when its code is there, which may be now. Never in an app without that feature. */
  whenThere<Name extends keyof Calls>(name: Name, ...values: Parameters<Calls[Name]>): void {
    const step = calls[name] as ((...values: Parameters<Calls[Name]>) => unknown) | undefined
    if (step) registry.ask(() => step(...values))
    else waiting.push(() => registry.whenThere(name, ...values))
  },

  /** Fetches everything: a patch may replace any name. */
  loadEverything(timeout?: number): Promise<boolean> {
    return inTime(loadAll(entries), timeout)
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

  /** Tells every feature of the tabs that it is for. One that comes later hears of them then. */
  prefetch(tabs: readonly Tab[]): void {
    tabsSoFar = tabs
    entries.forEach(tellOfTabs)
  },

  /**
   * What the first screens still lack, and may yet come. When the requests of a feature have ended, it has all that can be
   * had: its tab asks again.
   */
  missing(): string | undefined {
    for (const { feature, hasFetched } of entries) {
      const missing = hasFetched ? undefined : registry.ask(() => feature?.missing?.())
      if (missing !== undefined) return missing
    }
    return undefined
  },

  /** Lets every feature put back what an earlier run has left. One that comes later does so then. */
  restore(): void {
    isStanding = true
    for (const feature of registry.features()) registry.ask(() => feature.restore?.())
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

/** The features for these types, with those that every app needs, or only what every first screen needs. */
function entriesFor(types: Iterable<string>, always: 'isCommon' | 'isFirst' = 'isCommon'): Entry[] {
  const wanted = new Set(types)
  return withNeeds(entries.filter((one) => one[always] || one.types.some((type) => wanted.has(type))))
}

function tellOfTabs(entry: Entry): void {
  const { types, feature } = entry
  const isOwn = (type: string) => types.includes(type) || own(feature?.tabTypes, type) !== undefined
  const ownTabs = tabsSoFar.filter((tab) => isOwn(tab.name))
  if (ownTabs.length === 0) return
  const fetched = registry.ask(() => feature?.prefetch?.(ownTabs))
  if (fetched instanceof Promise) {
    void fetched
      .catch((error: unknown) => errors.report(error))
      .then(() => {
        entry.hasFetched = true
        arrivals.tell()
      })
  }
}

function inTime(loaded: Promise<boolean>, timeout: number | undefined): Promise<boolean> {
  return timeout === undefined ? loaded : within(timeout, loaded, () => false)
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
      for (const call of waiting.splice(0)) call()
      tellOfTabs(entry)
      // What it asks must lie above the screen that somebody waits for.
      if (isStanding) whenFree(() => registry.ask(() => feature.restore?.()))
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
