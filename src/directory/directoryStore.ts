import { patience } from '../core/request.ts'
import { whenIdle } from '../core/idle.ts'
import { recordsIn } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { alerts } from '../ui/alerts.ts'
import { stateWord } from '../ui/stateView.ts'
import { toast } from '../ui/toast.ts'
import { distances } from './distances.ts'
import { askDirectory, here, type DirectoryReply } from './service.ts'
import type {
  DirectoryCacheEntry,
  DirectoryCategory,
  DirectoryFavourite,
  DirectoryListing,
  Id,
} from './types.ts'

/** What the device keeps of the directory: its lists until the next tab list arrives, and the user's favourites. */
export const directoryStore = {
  saveAll(entries: DirectoryCacheEntry[]): void {
    const text = JSON.stringify(entries)
    local.keep('directory', text)
    latest = { text, entries }
  },

  all(): DirectoryCacheEntry[] {
    const text = local.getItem('directory')
    if (text !== null && text === latest?.text) return latest.entries
    const entries = readJson(text)
    if (!Array.isArray(entries)) directoryStore.saveAll([])
    else latest = { text: String(text), entries: entries as DirectoryCacheEntry[] }
    return latest?.entries ?? []
  },

  /**
   * What is kept of a category, for patches: the screens download one themselves. While nothing at all is kept it is
   * downloaded; when that fails there is an entry without items.
   */
  async list(categoryId: Id): Promise<DirectoryCacheEntry | undefined> {
    const entries = directoryStore.all()
    if (entries.length > 0) return entryOf(entries, categoryId)
    await directoryStore.download(categoryId)
    return keptList(categoryId) ?? { root_id: categoryId, type: 'detail' }
  },

  saveCategories(categoryId: Id, categories: DirectoryCategory[]): void {
    save({ root_id: categoryId, type: 'simple', items: categories })
  },

  saveListings(categoryId: Id, listings: DirectoryListing[]): void {
    save({ root_id: categoryId, type: 'detail', items: listings })
  },

  /** False when the listing is a favourite already. Throws when it can't be stored. */
  addFavourite(categoryId: Id, listingId: Id, listing: DirectoryListing): boolean {
    const favourites = storedFavourites()
    if (favourites.some(({ id }) => isSame(id, listingId))) return false
    const favourite = { id: listingId, parent: categoryId, item: listing }
    local.setItem('directoryfavourites', JSON.stringify([...favourites, favourite]))
    return true
  },

  /** In the order in which they were saved. */
  async favourites(): Promise<DirectoryListing[]> {
    return readFavourites(async ({ id, item }) => {
      if (item) return item
      return state.is_running_in_offline ? 'failed' : directoryStore.fetchListing(id)
    })
  },

  removeFavourite(_categoryId: Id, listingId: Id, onSuccess?: () => void, onFailure?: () => void): void {
    const favourites = storedFavourites()
    const others = favourites.filter(({ id }) => !isSame(id, listingId))
    if (others.length === favourites.length) {
      onFailure?.()
      return
    }
    storeFavourites(others)
    onSuccess?.()
  },

  /** Renews what the kept list of a category says of one listing. */
  saveListing(
    categoryId: Id,
    listingId: Id,
    location_name: string | undefined,
    location_address: string | undefined,
    location_phone: string | undefined,
    location_range: string | number | undefined,
    location_voucher_flag: string | undefined,
    location_blob: string | undefined,
    onFailure?: () => void,
    onSuccess?: () => void,
  ): void {
    const entries = directoryStore.all()
    const entry = entryOf(entries, categoryId)
    const listings = entry?.type === 'detail' ? entry.items : undefined
    const listing = listings?.find(({ location_id }) => isSame(location_id, listingId))
    if (!listing) {
      onFailure?.()
      return
    }
    Object.assign(listing, {
      location_name,
      location_address,
      location_phone,
      location_range,
      location_voucher_flag,
      location_blob,
    })
    directoryStore.saveAll(entries)
    onSuccess?.()
  },

  /** A listing by its id alone. Only the service can say that there is no such listing any more. */
  async fetchListing(listingId: Id): Promise<DirectoryListing | 'gone' | 'failed'> {
    const answer = await download({ location_id: listingId })
    if (answer.kind !== 'listings') return 'failed'
    const [listing, ...others] = answer.listings
    return listing && others.length === 0 ? listing : 'gone'
  },

  /** Downloads a category and keeps it, or else one listing, for patches; undefined when that fails. */
  async download(
    categoryId: Id | null | undefined,
    _isAsync?: boolean,
    listingId?: Id,
  ): Promise<DirectoryListing[] | DirectoryCategory[] | undefined> {
    const answer = await download(categoryId ? { directory_id: categoryId } : { location_id: listingId })
    tellNothingCame(answer)
    if (categoryId) keepAnswer(categoryId, answer)
    if (answer.kind === 'listings') return answer.listings
    return answer.kind === 'categories' ? answer.categories : undefined
  },
}

/** What was read or written last: thousands of listings take long to parse. */
let latest: { text: string; entries: DirectoryCacheEntry[] } | undefined

/** Tells the user why an answer shows nothing, if it is so. */
export function tellNothingCame({ kind }: DirectoryReply): void {
  if (kind === 'listings' || kind === 'categories') return
  if (kind === 'empty') alerts.alert('Sorry', "We couldn't find any results")
  else toast.af_notify({ text: stateWord('could not be loaded') })
}

/** What is kept of a category, without asking the service. */
export function keptList(categoryId: Id): DirectoryCacheEntry | undefined {
  return entryOf(directoryStore.all(), categoryId)
}

/** Keeps what the service has said of a category; a failure leaves what there was. */
export function keepAnswer(categoryId: Id, answer: DirectoryReply): void {
  if (answer.kind === 'listings') {
    directoryStore.saveListings(categoryId, answer.listings)
    keepFavourites(answer.listings)
    distances.check(categoryId, answer.from)
  }
  if (answer.kind === 'categories') directoryStore.saveCategories(categoryId, answer.categories)
}

/** For an answer that is on show already: the phone takes long to write thousands of listings. */
export function keepWhenIdle(categoryId: Id, answer: DirectoryReply): void {
  whenIdle(() => keepAnswer(categoryId, answer))
}

/** Fetches all favourites anew. Those that can't be had now stay as they are, those that are gone are forgotten. */
export function renewFavourites(): Promise<DirectoryListing[]> {
  // Each request blocks the app: a dead line must not cost the time of all of them.
  const end = Date.now() + patience
  return readFavourites(async ({ id }) => (Date.now() < end ? directoryStore.fetchListing(id) : 'failed'))
}

function isSame(one: Id | undefined, other: Id | undefined): boolean {
  return String(one) === String(other)
}

async function download(query: Record<string, unknown>): Promise<DirectoryReply> {
  const answer = await askDirectory({ ...query, ...here() }, { msg: 'Updating...' })
  if (answer.kind === 'unreadable') console.warn('invalid_JSON', answer.text)
  return answer
}

async function readFavourites(
  read: (favourite: DirectoryFavourite) => Promise<DirectoryListing | 'gone' | 'failed'>,
): Promise<DirectoryListing[]> {
  const listings: DirectoryListing[] = []
  for (const favourite of storedFavourites()) {
    const answer = await read(favourite)
    const listing = answer === 'failed' ? favourite.item : answer
    if (listing === 'gone') forget(favourite)
    else if (listing) {
      listings.push(listing)
      if (listing !== favourite.item) renew(favourite, listing)
    }
  }
  return listings
}

// The user may have changed the favourites during a request: these two touch only one of them.

function forget(favourite: DirectoryFavourite): void {
  storeFavourites(storedFavourites().filter(({ id }) => !isSame(id, favourite.id)))
}

function renew(favourite: DirectoryFavourite, item: DirectoryListing): void {
  storeFavourites(storedFavourites().map((one) => (isSame(one.id, favourite.id) ? { ...one, item } : one)))
}

/** Takes in what the service says of listings now, where they are favourites. */
export function keepFavourites(listings: readonly DirectoryListing[]): void {
  const fresh = new Map(listings.map((listing) => [String(listing.location_id), listing]))
  const favourites = storedFavourites()
  if (!favourites.some(({ id }) => fresh.has(String(id)))) return
  storeFavourites(
    favourites.map((one) => {
      const listing = fresh.get(String(one.id))
      if (!listing) return one
      // By its category it is fetched anew, and a service may leave that out.
      const location_directory_id = one.item?.location_directory_id ?? listing.location_directory_id
      return { ...one, item: { ...one.item, ...listing, location_directory_id } }
    }),
  )
}

function storedFavourites(): DirectoryFavourite[] {
  return recordsIn<DirectoryFavourite>(storedJson('directoryfavourites'))
}

function storeFavourites(favourites: DirectoryFavourite[]): void {
  local.keep('directoryfavourites', JSON.stringify(favourites))
}

function save(entry: DirectoryCacheEntry): void {
  const entries = directoryStore.all()
  const position = entries.findIndex(({ root_id }) => isSame(root_id, entry.root_id))
  if (position < 0) entries.push(entry)
  else entries[position] = entry
  directoryStore.saveAll(entries)
}

function entryOf(entries: DirectoryCacheEntry[], id: Id): DirectoryCacheEntry | undefined {
  return entries.find((entry) => isSame(entry.root_id, id))
}
