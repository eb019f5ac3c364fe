import { local } from '../core/local.ts'
import { storedJson } from '../core/storedJson.ts'

/** The contents of one category as they are shown: categories in a simple list, listings in a detail list. */
export interface DirectoryCacheEntry {
  root_id: string | number
  type: 'simple' | 'detail'
  items?: Record<string, unknown>[] | null
}

/** The directory's lists on the device, until the next tab list arrives. */
export const DIRECTORY_REPOSITORY = {
  SaveGlobal(entries: DirectoryCacheEntry[]): void {
    local.keep('directory', JSON.stringify(entries))
  },

  GetAllGlobal(): DirectoryCacheEntry[] {
    const entries = storedJson('directory')
    if (Array.isArray(entries)) return entries as DirectoryCacheEntry[]
    DIRECTORY_REPOSITORY.SaveGlobal([])
    return []
  },

  /** What is kept of a category. */
  GetList(categoryId: string | number): DirectoryCacheEntry | undefined {
    return find(DIRECTORY_REPOSITORY.GetAllGlobal(), categoryId)
  },

  SaveSimpleList(categoryId: string | number, categories: Record<string, unknown>[]): void {
    save(categoryId, 'simple', categories)
  },

  SaveDetails(categoryId: string | number, listings: Record<string, unknown>[]): void {
    save(categoryId, 'detail', listings)
  },
}

function save(
  root_id: string | number,
  type: DirectoryCacheEntry['type'],
  items: Record<string, unknown>[],
): void {
  const entries = DIRECTORY_REPOSITORY.GetAllGlobal()
  const entry = find(entries, root_id)
  if (entry) Object.assign(entry, { type, items })
  else entries.push({ root_id, type, items })
  DIRECTORY_REPOSITORY.SaveGlobal(entries)
}

function find(entries: DirectoryCacheEntry[], id: string | number): DirectoryCacheEntry | undefined {
  return entries.find((entry) => String(entry.root_id) === String(id))
}
