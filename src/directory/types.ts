/** The records of the directory service. Services and stored copies may lack any key, and hold others besides. */

export type Id = string | number

/** A place with its page. Once kept, the fields of decorations.ts hold what is shown. */
export interface DirectoryListing {
  location_id?: Id
  location_name?: string
  location_address?: string
  location_address_postcode?: string
  location_phone?: string
  location_icon?: string
  location_description?: string
  /** The events tab that takes its bookings; 0 for none. */
  location_events_tab_id?: Id
  /** In miles. */
  location_range?: string | number
  location_latitude?: Id
  location_longitude?: Id
  location_voucher_flag?: string
  /** Its page, as the owner wrote it. */
  location_blob?: string
  location_price?: string
  location_website?: string
  location_directory_id?: Id
  location_new?: Id
  location_featured?: Id
  /** The average of its reviews, from 0 to 50. */
  location_rating?: Id
  /** JSON text: tabs that its page offers. */
  location_function?: string
  /** The list it was taken from, on a map. */
  perent_id?: Id
  [key: string]: unknown
}

export interface DirectoryCategory {
  directory_id?: Id
  directory_name?: string
  directory_icon?: string
  directory_parent_id?: Id
  directory_type?: string
  [key: string]: unknown
}

/** One entry of a directory tab's `tab_blob`. */
export interface DirectoryTabEntry {
  /** A category; for a "standardTabLink", another tab. */
  id: Id
  name: string
  type?: 'standard' | 'standardTabLink' | 'rotating'
  icon?: string
  parent_id?: Id
}

/** What is kept of one category. */
export type DirectoryCacheEntry =
  | { root_id: Id; type: 'simple'; items?: DirectoryCategory[] | null }
  | { root_id: Id; type: 'detail'; items?: DirectoryListing[] | null }

/** A listing that the user has saved. */
export interface DirectoryFavourite {
  id: Id
  /** The category it was saved from. */
  parent: Id
  item?: DirectoryListing
}
