import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { jsonOf, request, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { alerts } from '../ui/alerts.ts'
import { decorations } from './decorations.ts'
import { DIRECTORY_REPOSITORY } from './directoryStore.ts'

/** The downloads of the directory that the start begins. */
export const directoryData = {
  /** The featured category of a directory tab. Without a readable reply the last good one serves. */
  async getDirectoryData(featuredCategoryId: string | number): Promise<void> {
    const { lat, lon } = state.currentPosForDirectory ?? {}
    const reply = await ask({
      lat,
      long: lat === undefined ? undefined : lon,
      directory_id: featuredCategoryId,
    })
    if (reply.ended === 'answer' && !reply.text) return
    const featured = jsonOf(reply)
    if (featured) local.keep('velm_Directory', JSON.stringify(featured))
    state.json_DirectoryData = featured ?? storedJson('velm_Directory')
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
    const reply = await ask({ lat, long: lon, directory_id: directoryId })
    if (reply.ended !== 'answer') {
      onError?.()
      return
    }
    local.keep('DirectoryHeadListData', reply.text || '{"directory":[]}')
    onSuccess?.()
  },
}

/** Lists that are being downloaded. */
const underWay = new Set<string>()

/** Downloads the only list of a tab, so that it stands there when the tab opens. */
export async function fetchSingleList(listId: string): Promise<void> {
  if (underWay.has(listId)) return
  underWay.add(listId)
  const reply = await ask({ lat: local.getItem('lat'), long: local.getItem('lon'), directory_id: listId })
  underWay.delete(listId)
  if (reply.ended !== 'answer') console.log('directoy error 8')
  else if (reply.text) keepList(listId, jsonOf(reply))
  else {
    // An empty list is a list: the start goes on.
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

function ask(query: Record<string, unknown>): Promise<Reply> {
  const address = `${settings.serviceURL}getDirectory_new.php`
  return request(address, { query: { appcode: settings.appcode, ...query } })
}
