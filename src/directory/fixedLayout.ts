import { html, nothing, type TemplateResult } from 'lit-html'
import { calls } from '../core/calls.ts'
import { encodeForm } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'
import { dialled } from '../services/phoneCalls.ts'
import { closePage } from '../shell/page.ts'
import { hidePicture } from '../ui/hidePicture.ts'
import { deleteButton, saveFavourite } from './favourites.ts'
import { openDirectoryPage } from './listingPage.ts'
import { directoryMap, placeOf } from './maps/directoryMap.ts'
import { plainText } from './plainText.ts'
import type { DirectoryListing } from './types.ts'

/** The layout for all listings that an app may choose in place of their own pages. */
export const fixedLayout = {
  /** Opens the current listing in it; nothing in apps that use the listings' own pages. */
  open(isFavourite = false): Panel | undefined {
    const listing = directoryMap.current
    if (!listing || parseInt(String(state.g_f_isInternalTemplate)) !== 1) return undefined
    const page: Panel = openDirectoryPage({
      title: plainText(listing.location_name),
      cls: 'directoryDetailPanel',
      buttons: isFavourite ? [{ xtype: 'spacer' }, deleteButton(listing, () => closePage(page))] : [],
      content: cards(listing),
    })
    return page
  },

  /** Saves the listing on show. */
  addFavourite(): void {
    const listing = directoryMap.current
    if (listing) saveFavourite(listing.location_directory_id ?? '', listing)
  },
}

function cards(listing: DirectoryListing): TemplateResult {
  const phone = plainText(listing.location_phone)
  const website = plainText(listing.location_website)
  return html`
    <div class="listing_card x-light">
      ${
        placeOf(listing)
          ? html`<img src=${mapPicture(listing)} width="300" height="200" alt="" @error=${hidePicture} />`
          : nothing
      }
      <div class="listing_actions">
        ${action('map', 'Map', () => directoryMap.openCurrent())}
        ${action('star', 'Add to favourites', () => fixedLayout.addFavourite())}
        ${action('share', 'Share', () => calls.socialShare?.({}))}
      </div>
    </div>
    ${card('ADDRESS', plainText(listing.location_address))}
    ${card('PHONE', html`<a href="tel:${dialled(phone)}">${phone}</a>`)}
    ${card('LINKS', website ? webLink(website) : '')}
  `
}

function card(heading: string, content: TemplateResult | string): TemplateResult {
  return html`<div class="listing_card x-light">
    <h2>${heading}</h2>
    ${content}
  </div>`
}

function webLink(address: string): TemplateResult {
  const href = /^https?:/i.test(address) ? address : `http://${address}`
  return html`<a href=${href} target="_blank" rel="noopener" data-outside>${address}</a>`
}

function action(icon: string, label: string, onTap: () => void): TemplateResult {
  return html`<button
    type="button"
    class="listing_action listing_action_${icon}"
    aria-label=${label}
    @click=${onTap}
  ></button>`
}

function mapPicture({ location_latitude, location_longitude }: DirectoryListing): string {
  const place = `${location_latitude ?? ''},${location_longitude ?? ''}`
  const query = {
    center: place,
    zoom: 14,
    size: '300x200',
    sensor: 'false',
    markers: `color:red|label:S|${place}`,
  }
  return `${settings.mapPictureURL}?${encodeForm(query)}`
}
