import type { Item, List } from '../screen/index.ts'
import { showBadge } from '../shell/mainPanel.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { storeOrTell } from '../ui/storeOrTell.ts'
import { toast } from '../ui/toast.ts'
import { directoryStore } from './directoryStore.ts'
import type { DirectoryListing, Id } from './types.ts'

/** The number of saved listings, as the tab bar shows it. */
export const favouritesBadge = {
  /** A text once it has been counted. */
  count: 0 as number | string,

  show(): void {
    showBadge('directoryFavourites', Number(favouritesBadge.count))
  },
}

/** The lists of favourites that exist now. */
const lists = new Set<List<DirectoryListing>>()

/** Keeps a list of favourites up to date for as long as it lives. */
export function followFavourites(list: List<DirectoryListing>): void {
  lists.add(list)
  list.on('destroy', () => lists.delete(list))
}

/** Counts the favourites, for the badge. */
export async function countFavourites(found = directoryStore.favourites()): Promise<DirectoryListing[]> {
  const listings = await found
  favouritesBadge.count = String(listings.length)
  favouritesBadge.show()
  return listings
}

/** Shows the favourites as they are now, after every change. */
export async function updateFavourites(): Promise<void> {
  const listings = await countFavourites()
  for (const list of lists) list.store.load(listings)
}

/** Saves a listing and says so; one that was saved already stays as it was. */
export function addFavourite(parentId: Id, listing: DirectoryListing): void {
  if (saveFavourite(parentId, listing)) toast.af_notify({ text: 'Added to Favourites' })
}

/** False when there is no room for it: the user has been told. */
export function saveFavourite(parentId: Id, listing: DirectoryListing): boolean {
  if (!storeOrTell(() => directoryStore.addFavourite(parentId, listing.location_id ?? '', listing)))
    return false
  void updateFavourites()
  return true
}

/** Takes a listing out of the favourites; `close` leaves its page. */
export function deleteButton({ location_id = '' }: DirectoryListing, close: () => void): Item {
  const remove = async () => {
    directoryStore.removeFavourite('', location_id)
    await updateFavourites()
    const count = favouritesBadge.count
    alerts.alertSuccess(`The page has been deleted <br/> Total favourites:${count} `, close)
  }
  return button.createHeaderConfig({ text: 'Delete', handler: () => void remove() })
}
