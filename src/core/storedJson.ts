import { readJson } from './json.ts'
import { local } from './local.ts'

/** The JSON value in the local store; null when there is none, or none that can be read. */
export function storedJson(key: string): unknown {
  return readJson(local.getItem(key))
}
