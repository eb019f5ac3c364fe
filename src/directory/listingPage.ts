import { state } from '../core/state.ts'
import { Component, Panel, Toolbar, type Item } from '../screen/index.ts'
import { addPullToRefresh } from '../screen/pullToRefresh.ts'
import { closePage, listWhileOpen, openPage } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { directoryStore, keepAnswer, keepFavourites } from './directoryStore.ts'
import { addFavourite, deleteButton, updateFavourites } from './favourites.ts'
import { fixedLayout } from './fixedLayout.ts'
import { listingExtras } from './listings/extras.ts'
import { plainText } from './plainText.ts'
import { askDirectory, here } from './service.ts'
import type { DirectorySkin } from './skin.ts'
import type { DirectoryListing, Id } from './types.ts'
import { directoryMap } from './maps/directoryMap.ts'

interface ListingOptions {
  listing: DirectoryListing
  /** The category in which it was found. */
  parentId: Id
  /** The listing is all that its category holds. */
  isOnly?: boolean | undefined
  /** Told the name of the place that a pull has brought. */
  onKnown?: (title: string) => void
}

/** A page of the directory: what leaves its tab closes it. */
export function openDirectoryPage(config: Parameters<typeof openPage>[0]): Panel {
  const page = openPage(config)
  listWhileOpen('global_directoryWidget_tab', page)
  return page
}

/** Opens the page of a listing. */
export function openListing(skin: DirectorySkin, options: ListingOptions): Panel {
  const { listing, isOnly } = options
  directoryMap.current = listing
  if (skin.mayBeFixed && !isOnly) {
    const fixed = fixedLayout.open(skin.isFavourites)
    if (fixed) return fixed
  }
  const onKnown = (title: string) => {
    const [bar] = page.docked
    if (bar instanceof Toolbar) bar.setTitle(title)
  }
  const page: Panel = openDirectoryPage({
    tab: skin.tab,
    title: plainText(listing.location_name),
    buttons: [
      { xtype: 'spacer' },
      skin.isFavourites ? deleteButton(listing, () => closePage(page)) : starButton(skin, options),
    ],
    items: [listingContent(skin, { ...options, onKnown })],
    ...(skin.isWhite ? { cls: 'directoryDetailPanel', bodyCls: 'x-light', bodyStyle: '' } : {}),
    listeners: {
      show: (shown: Panel) => {
        if (skin.reportsViews) listingExtras.pageShown(listing, shown)
      },
    },
  })
  if (skin.heldAs) state[skin.heldAs] = page
  return page
}

/** Saves the listing. Hidden in apps that show no favourites. */
export function starButton({ tab }: DirectorySkin, { listing, parentId }: ListingOptions): Item {
  return button.createHeaderIconConfig({
    iconCls: 'favorites',
    label: 'Add to favourites',
    hidden: tab?.add_fav === 'false',
    handler: () => addFavourite(parentId, listing),
  })
}

/** A listing as its owner wrote it, with the buttons for what the app can do with it. A pull fetches it anew. */
export function listingContent(skin: DirectorySkin, options: ListingOptions): Panel {
  const page = new Component({ content: ownerHtml(options.listing.location_blob) })
  const content = new Panel({
    cls: 'listing_page',
    items: [
      page,
      ...listingExtras.functionsOf(options.listing),
      { xtype: 'component', height: skin.endSpace },
    ],
  })
  addPullToRefresh(content.el, (done) => void renewPage(skin, options, page).then(done))
  // Its links mean this place, also after another one has been open above it.
  content.el.addEventListener('click', () => (directoryMap.current = options.listing), { capture: true })
  return content
}

async function renewPage(
  skin: DirectorySkin,
  { listing, parentId, isOnly, onKnown }: ListingOptions,
  page: Component,
): Promise<void> {
  const { location_id = '', location_directory_id } = listing
  const directory_id = isOnly ? parentId : `${parentId}_${location_id}`
  const answer = await askDirectory({ ...here(), directory_id }, { first: skin.asksWith, msg: 'Updating...' })
  const found = answer.kind === 'listings' ? answer.listings : []
  // Its category may hold others by now.
  const fresh = found.find((one) => String(one.location_id) === String(location_id)) ?? found[0]
  if (fresh) {
    if (isOnly) keepAnswer(parentId, answer)
    else keepListing(parentId, location_id, fresh)
    void updateFavourites()
    if (page.destroyed) return
    // The star saves what is on show.
    Object.assign(listing, fresh, { location_directory_id })
    page.setContent(ownerHtml(fresh.location_blob))
    if (fresh.location_name) onKnown?.(plainText(fresh.location_name))
    listingExtras.redrawStars()
  } else if (answer.kind === 'failed') alerts.alertConnectionError(skin.errorUid)
  else if (answer.kind === 'categories' && isOnly) keepAnswer(parentId, answer)
  else if (answer.kind === 'listings' || answer.kind === 'unreadable') {
    alerts.alert(skin.unreadable, 'There is a problem parsing the data')
  }
}

function keepListing(parentId: Id, listingId: Id, fresh: DirectoryListing): void {
  keepFavourites([fresh])
  directoryStore.saveListing(
    parentId,
    listingId,
    fresh.location_name,
    fresh.location_address,
    fresh.location_phone,
    fresh.location_range,
    fresh.location_voucher_flag,
    fresh.location_blob,
  )
}
