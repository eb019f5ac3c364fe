/**
 * Names that code outside the bundle uses: live patches, the owner's HTML and the native shell call functions,
 * read variables and replace members by name.
 */

import { isRecord } from './isRecord.ts'
import { errors } from './errors.ts'

const page = globalThis as unknown as Record<string, unknown>
const taken = new Set<string>()

/**
 * Moves the values of a record onto the page object and leaves accessors in the record. A patch that declares
 * `function showWidget() {…}` replaces the page's value, and everybody who calls `dispatch.showWidget` gets it. Members
 * that only the player uses may stay out: a script of the page may well have a "selected" of its own. Those that the
 * page knows by an older name stand there under that one.
 */
export function publish<T extends object>(
  record: T,
  inside: readonly (keyof T)[] = [],
  olderNames: Record<string, keyof T> = {},
): void {
  const members = record as Record<string, unknown>
  const olderNameOf = new Map(Object.entries(olderNames).map(([older, own]) => [own, older]))
  for (const own of Object.keys(members)) {
    if (inside.includes(own as keyof T)) continue
    const name = olderNameOf.get(own as keyof T) ?? own
    if (name in page || taken.has(name)) {
      // The player goes on with its own; code outside finds what was there before.
      errors.report(new Error(`The page already has a "${name}"`))
      continue
    }
    taken.add(name)
    Object.defineProperty(page, name, {
      value: members[own],
      writable: true,
      configurable: true,
      enumerable: true,
    })
    Object.defineProperty(members, own, {
      get: () => page[name],
      set: (value: unknown) => {
        page[name] = value
      },
      enumerable: true,
      configurable: true,
    })
  }
}

/** The player's module tree as patches and the shell see it: `vl.tools.string.escapeHtml`. */
const vl: Record<string, unknown> = {}

/**
 * Shows members of a record under `vl`, at a path like "tools" or "storage" ("" is `vl` itself). Replacing one
 * there replaces it in the record, so everybody who calls it through the record gets the new one.
 */
export function publishModule(path: string, record: object): void {
  let place = vl
  for (const step of path ? path.split('.') : []) {
    place = (place[step] ??= {}) as Record<string, unknown>
  }
  const members = record as Record<string, unknown>
  for (const name of Object.keys(members)) {
    const children = place[name]
    // A module may stand on a path that others have already made: keep what is there.
    if (children && typeof children === 'object' && members[name]) {
      Object.defineProperties(members[name], Object.getOwnPropertyDescriptors(children))
    }
    Object.defineProperty(place, name, {
      get: () => members[name],
      set: (value: unknown) => {
        const module = members[name]
        if (isRecord(module) && isRecord(value)) takeOver(module, value)
        else members[name] = value
      },
      enumerable: true,
      configurable: true,
    })
  }
}

/** Makes a module like its replacement: all who import a module hold that very object. */
function takeOver(module: object, replacement: object): void {
  Object.setPrototypeOf(module, Object.getPrototypeOf(replacement) as object | null)
  Object.defineProperties(module, Object.getOwnPropertyDescriptors(replacement))
}

/**
 * Puts `vl` on the page. What the hosting page has put there before (`vl.appSetup`, `vl.pwa`) stays, and it may set
 * flags of `vl.appSetup` later.
 */
export function publishNamespace(): void {
  Object.assign(vl, { appSetup: {} }, page.vl)
  page.vl = vl
}

/** What the hosting page, not the player, has put under `vl`: the simulator's flags, the install screens. */
export function hostModule<T>(name: string): T | undefined {
  return (page.vl as Record<string, unknown> | undefined)?.[name] as T | undefined
}
