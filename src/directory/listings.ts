import { html, type TemplateResult } from 'lit-html'
import type { Item, List, Panel } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { listRow } from '../ui/listRow.ts'
import type { LoadedList } from '../ui/loadedList.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { keepAnswer } from './directoryStore.ts'
import { distances } from './distances.ts'
import { openDirectoryPage, openListing } from './listingPage.ts'
import { directoryMap } from './maps/directoryMap.ts'
import { askAgain, pagedList } from './pagedList.ts'
import { plainText } from './plainText.ts'
import { here } from './service.ts'
import type { DirectorySkin } from './skin.ts'
import type { DirectoryListing, Id } from './types.ts'

interface ListingsOptions {
  listings: readonly DirectoryListing[]
  /** The category that they belong to. */
  id: Id
  title: string
}

/** Opens the listings of a category; where there is only one, its page. */
export function openListings(
  skin: DirectorySkin,
  { onClose, ...options }: ListingsOptions & { onClose?: () => void },
): Panel {
  const { listings, id, title } = options
  const [first] = listings
  if (skin.oneIsPage && first && listings.length === 1) {
    return openListing(skin, { listing: first, parentId: id, isOnly: true })
  }
  const list = listingList(skin, options)
  return openDirectoryPage({
    tab: skin.tab,
    title: plainText(title),
    buttons: [{ xtype: 'spacer' }, mapButton(list, title, id)],
    items: [list],
    onClose,
  })
}

/** The list alone. */
export function listingList(
  skin: DirectorySkin,
  { listings, id }: Pick<ListingsOptions, 'listings' | 'id'>,
): LoadedList<DirectoryListing> {
  return pagedList({
    ...listingRows(skin, id),
    records: listings,
    renew: (isWatched) => renewListings(skin, id, isWatched),
    follow: (take) => distances.follow(id, take),
  })
}

/** How a list shows and opens listings. */
export function listingRows(skin: DirectorySkin, id: Id) {
  return {
    cls: 'oddevenlist leads-on listing_list',
    row: (listing: DirectoryListing) => drawListing(listing, skin),
    emptyText: skin.noListings,
    onTap: (listing: DirectoryListing) => {
      const parentId = skin.isFavourites ? (listing.location_directory_id ?? id) : id
      openListing(skin, { listing: { ...listing, location_directory_id: id }, parentId })
    },
  }
}

/** Opens the map of what the list has on show. */
export function mapButton(list: List<DirectoryListing>, title: string, id: Id): Item {
  return button.createHeaderConfig({
    text: 'Map',
    handler: () => void directoryMap.openAll(plainText(title), list.store.all(), id),
  })
}

async function renewListings(
  skin: DirectorySkin,
  id: Id,
  isWatched: () => boolean,
): Promise<DirectoryListing[] | undefined> {
  const query = () => ({ directory_id: id, ...here() })
  const answer = await askAgain({ query, isWatched, positionTime: skin.awaitsPosition ? undefined : 2000 })
  keepAnswer(id, answer)
  return answer.kind === 'listings' ? answer.listings : undefined
}

function drawListing(listing: DirectoryListing, { hasBadges, notes }: DirectorySkin): TemplateResult {
  const { location_new, location_featured, location_voucher_flag, location_icon } = listing
  const badges = hasBadges ? `new_${location_new ?? ''} ft_${location_featured ?? ''}` : ''
  const note = {
    phone: () => html`<span>${plainText(listing.location_phone)}</span>`,
    price: () => html`<span>${plainText(listing.location_price)}</span>`,
    range: () => html`<span class="range">${listing.location_range}</span>`,
  }
  return listRow({
    cls: 'directDetail_Item',
    icon: location_icon ? ownerHtml(location_icon) : undefined,
    title: html`${ownerHtml(location_voucher_flag)}<span class=${badges}
        >${plainText(listing.location_name)}</span
      >`,
    text: html`${plainText(listing.location_address)}
      <div class="listing_notes">${notes.map((name) => note[name]())}</div>`,
  })
}
