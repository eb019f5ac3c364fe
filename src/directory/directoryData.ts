import { keptAnswer } from '../core/keptAnswer.ts'
import { local } from '../core/local.ts'
import { patience, request, textOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { directoryStore, keepAnswer, keptList, tellNothingCame } from './directoryStore.ts'
import { askDirectory, directoryAddress, here } from './service.ts'
import type { DirectoryCacheEntry, Id } from './types.ts'

/** The downloads of the directory that the start begins. */
export const directoryData = {
  /** The answer about the featured category. */
  featured: undefined as unknown,
  /** The only list of each tab that has no more than one, by the tab's id. */
  singleLists: false as false | Record<string, string>,

  /** The featured category of a directory tab. Without a readable reply the last good one serves. */
  fetchFeatured(featuredCategoryId: Id): Promise<void> {
    const arrival = fetchFeatured(String(featuredCategoryId))
    arrivals.set(String(featuredCategoryId), arrival)
    return arrival
  },

  /** The list of a directory head tab, kept as it came. */
  async fetchHead(directoryId: Id, onSuccess?: () => void, onError?: () => void): Promise<void> {
    // The position is empty while the phone still looks for it.
    if (state.currentPosForDirectory?.lat === undefined)
      state.currentPosForDirectory = { ...state.defaultLoc }
    const query = queryOf({ ...here(), directory_id: directoryId })
    const text = textOf(await request(directoryAddress(), { query, timeout: patience }))
    if (text === undefined) {
      onError?.()
      return
    }
    local.keep('DirectoryHeadListData', text || '{"directory":[]}')
    local.keep('DirectoryHeadListId', directoryId)
    onSuccess?.()
  },
}

/** The featured categories that have been asked for, and the answers about them. */
const arrivals = new Map<string, Promise<void>>()
const featured = new Map<string, unknown>()

/** Resolves once a featured category is there, or can't be had. */
export function featuredArrival(categoryId: Id): Promise<void> | undefined {
  return arrivals.get(String(categoryId))
}

/** The answer about one of them. What a patch has put in the place of the last one counts for all. */
export function featuredOf(categoryId: Id): unknown {
  const isOfService = [...featured.values()].includes(directoryData.featured)
  return isOfService ? featured.get(String(categoryId)) : directoryData.featured
}

async function fetchFeatured(categoryId: string): Promise<void> {
  const query = queryOf({ ...here(), directory_id: categoryId })
  const readFeatured = (json: unknown) => json || undefined
  const { value, reply } = await keptAnswer(copyOf(categoryId), directoryAddress(), readFeatured, {
    query,
    isPublic: true,
  })
  if (reply.ended === 'answer' && !reply.text) return
  directoryData.featured = value
  featured.set(categoryId, value)
}

/** Most apps have one. Where several tabs have one each, the later ones have copies of their own. */
function copyOf(categoryId: string): string {
  const tabs = (state.json_Tab_buf?.tabs ?? []).filter(({ name }) => name === 'directory')
  const ids = tabs.map((tab) => tab.directory_featured_categoryId).filter(Boolean)
  const [, ...later] = new Set(ids.map(String))
  return later.includes(categoryId) ? `velm_Directory_${categoryId}` : 'velm_Directory'
}

/** Lists that are being downloaded. */
const underWay = new Map<string, Promise<void>>()

/** The start waits no longer than this for a list: its tab asks for it again. */
const startPatience = 8000

/** Begins to download the only list of a tab, so that it is there when the tab opens. */
export function prefetchSingleList(listId: string): Promise<void> {
  return download(listId, startPatience)
}

/** A list of the start that is still on its way and has no copy. */
export function isListAwaited(listId: string): boolean {
  return underWay.has(listId) && !keptList(listId)?.items
}

/**
 * The only list of a tab, for the tab's own screen: what the start has downloaded, or else asked for now. Undefined when
 * it can't be had.
 */
export async function singleList(listId: string): Promise<DirectoryCacheEntry | undefined> {
  if (!keptList(listId)?.items) await underWay.get(listId)
  if (!keptList(listId)?.items) await download(listId)
  return keptList(listId)
}

function download(listId: string, timeout?: number): Promise<void> {
  const known = underWay.get(listId)
  if (known) return known
  const running = fetchList(listId, timeout).finally(() => underWay.delete(listId))
  underWay.set(listId, running)
  return running
}

async function fetchList(listId: string, timeout: number | undefined): Promise<void> {
  const position = { lat: local.getItem('lat'), long: local.getItem('lon') }
  const answer = await askDirectory({ ...position, directory_id: listId }, { timeout })
  if (answer.kind === 'empty') {
    directoryStore.saveListings(listId, [])
    tellNothingCame(answer)
  } else if (answer.kind === 'listings' || answer.kind === 'categories') keepAnswer(listId, answer)
  else console.log(answer.kind === 'failed' ? 'directoy error 8' : 'directoy error 4')
}

function queryOf(query: Record<string, unknown>): Record<string, unknown> {
  return { appcode: settings.appcode, ...query }
}
