import { recordsIn } from '../core/isRecord.ts'
import type { Tab } from '../core/types.ts'
import type { DirectoryTabEntry } from './types.ts'

/** What a directory tab lists. */
export function entriesOf({ tab_blob }: Tab): DirectoryTabEntry[] {
  return recordsIn<DirectoryTabEntry>(tab_blob)
}
