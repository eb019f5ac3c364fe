import type { Tab } from '../core/types.ts'
import type { DirectoryTabEntry } from './types.ts'

/** What a directory tab lists. */
export function entriesOf({ tab_blob }: Tab): DirectoryTabEntry[] {
  return Array.isArray(tab_blob) ? (tab_blob as DirectoryTabEntry[]) : []
}
