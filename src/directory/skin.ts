import type { Tab } from '../core/types.ts'

/** What the lists and pages of the directory do differently from one tab type to the next. */
export interface DirectorySkin {
  /** Gives its look to the pages; its `add_fav` "false" hides their star. */
  tab: Tab | undefined
  /** Marks new and featured listings in lists. */
  hasBadges: boolean
  /** What the last line of a listing's row says, in this order. */
  notes: readonly ('phone' | 'price' | 'range')[]
  /** A list of one listing opens as the page of that listing. */
  oneIsPage: boolean
  /** Listings open in the app's fixed layout when it has chosen that. */
  mayBeFixed: boolean
  /** Each look at a listing is reported, and its stars are drawn. */
  reportsViews: boolean
  /** Each tap on a category is reported. */
  reportsCategories: boolean
  /** A pull on a list waits until the phone has said where it is. */
  awaitsPosition: boolean
  /** Parameters that come before all others when a listing is fetched anew. */
  asksWith: Record<string, unknown>
  /** Listings come with a button that removes them from the favourites in place of the star. */
  isFavourites: boolean
  /** The variable that holds the page of the listing that was opened last. */
  heldAs?: 'global_directorySearch' | 'global_directoryFavourite_tab'
  noListings: string
  noCategories: string
  /** Listings stand on white, whatever the app's colours. */
  isWhite: boolean
  /** Free room below a listing, in CSS pixels. */
  endSpace: number
  /** The number of the alert when a listing can't be fetched anew, and the title when its answer can't be read. */
  errorUid: number
  unreadable: string
}

/** The directory tab's own way; other tab types say what they do differently. */
export function directorySkin(tab: Tab | undefined): DirectorySkin {
  return {
    tab,
    hasBadges: true,
    notes: ['phone', 'price', 'range'],
    oneIsPage: true,
    mayBeFixed: true,
    reportsViews: true,
    reportsCategories: false,
    awaitsPosition: false,
    asksWith: {},
    isFavourites: false,
    noListings: 'No Listings Found',
    noCategories: 'No Listings Found',
    isWhite: true,
    endSpace: 100,
    errorUid: 112,
    unreadable: 'Parse Error',
  }
}
