import { isRecord } from '../core/isRecord.ts'
import { keptAnswer } from '../core/keptAnswer.ts'
import { local } from '../core/local.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { alerts } from '../ui/alerts.ts'
import { decorations } from './decorations.ts'
import { DIRECTORY_REPOSITORY, type DirectoryCacheEntry } from './directoryStore.ts'

/** The downloads of the directory that the start begins. */
export const directoryData = {
  /** The featured category of a directory tab. Without a readable reply the last good one serves. */
  async getDirectoryData(featuredCategoryId: string | number): Promise<void> {
    const { lat, lon } = state.currentPosForDirectory ?? {}
    const query = queryOf({
      lat,
      long: lat === undefined ? undefined : lon,
      directory_id: featuredCategoryId,
    })
    const readFeatured = (json: unknown) => json || undefined
    const { value, reply } = await keptAnswer('velm_Directory', address(), readFeatured, { query })
    if (reply.ended !== 'answer' || reply.text) state.json_DirectoryData = value
  },

  /** The list of a directory head tab, kept as it came. */
  async getDirectoryHeadDirectoryData(
    directoryId: string | number,
    onSuccess?: () => void,
    onError?: () => void,
  ): Promise<void> {
    // It is empty while the phone still looks for its position.
    if (state.currentPosForDirectory?.lat === undefined)
      state.currentPosForDirectory = { ...state.defaultLoc }
    const { lat, lon } = state.currentPosForDirectory
    const query = queryOf({ lat, long: lon, directory_id: directoryId })
    const reply = await request(address(), { query })
    if (reply.ended !== 'answer') {
      onError?.()
      return
    }
    local.keep('DirectoryHeadListData', reply.text || '{"directory":[]}')
    onSuccess?.()
  },
}

/** Lists that are being downloaded. */
const underWay = new Map<string, Promise<void>>()

/** The start waits no longer than this for a list: its tab asks for it again. */
const patience = 8000

/** Begins to download the only list of a tab, so that it is there when the tab opens. */
export function prefetchSingleList(listId: string): void {
  void download(listId, patience)
}

/** A list of the start that is still on its way and has no copy. */
export function isListAwaited(listId: string): boolean {
  return underWay.has(listId) && !DIRECTORY_REPOSITORY.GetList(listId)?.items
}

/**
 * The only list of a tab, for the tab's own screen: what the start has downloaded, or else asked for now. Undefined when
 * it can't be had.
 */
export async function singleList(listId: string): Promise<DirectoryCacheEntry | undefined> {
  const kept = () => DIRECTORY_REPOSITORY.GetList(listId)
  if (!kept()?.items) await underWay.get(listId)
  if (!kept()?.items) await download(listId)
  return kept()
}

function download(listId: string, timeout?: number): Promise<void> {
  const known = underWay.get(listId)
  if (known) return known
  const running = fetchList(listId, timeout).finally(() => underWay.delete(listId))
  underWay.set(listId, running)
  return running
}

async function fetchList(listId: string, timeout: number | undefined): Promise<void> {
  const query = { lat: local.getItem('lat'), long: local.getItem('lon'), directory_id: listId }
  const reply = await request(address(), { query: queryOf(query), timeout })
  if (reply.ended !== 'answer') console.log('directoy error 8')
  else if (reply.text) keepList(listId, jsonOf(reply))
  else {
    DIRECTORY_REPOSITORY.SaveDetails(listId, [])
    alerts.alert('Sorry', "We couldn't find any results")
  }
}

function keepList(listId: string, reply: unknown): void {
  const { location: listings, directory: categories } = isRecord(reply) ? reply : {}
  if (Array.isArray(listings)) {
    const records = listings.filter(isRecord)
    for (const listing of records) {
      Object.assign(listing, {
        location_voucher_flag: decorations._createHtmlVaucherImg(listing.location_voucher_flag),
        location_range: decorations._createHtmlDistance(listing.location_range),
        location_icon: decorations._createHtmlBgImg(listing.location_icon),
      })
    }
    DIRECTORY_REPOSITORY.SaveDetails(listId, records)
  } else if (Array.isArray(categories)) {
    const records = categories.filter(isRecord)
    for (const category of records) {
      category.directory_icon = decorations._createHtmlMlImg(category.directory_icon)
    }
    DIRECTORY_REPOSITORY.SaveSimpleList(listId, records)
  } else console.log('directoy error 4')
}

function address(): string {
  return `${settings.serviceURL}getDirectory_new.php`
}

function queryOf(query: Record<string, unknown>): Record<string, unknown> {
  return { appcode: settings.appcode, ...query }
}
