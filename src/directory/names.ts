import { publish } from '../core/publish.ts'
import { addOlderNames, moveMembers } from '../core/publishedMethods.ts'
import { decorations } from './decorations.ts'
import { directionTab } from './directionTab.ts'
import { directoryData } from './directoryData.ts'
import { directoryStore } from './directoryStore.ts'
import { directoryTab } from './directoryTab.ts'
import { favouritesBadge } from './favourites.ts'
import { favouritesTab } from './favouritesTab.ts'
import { fixedLayout } from './fixedLayout.ts'
import { headTab } from './headTab.ts'
import { listingExtras } from './listings/extras.ts'
import { directoryLists } from './listings/listTab.ts'
import { directoryMap } from './maps/directoryMap.ts'
import { ReviewModule, reviews } from './reviews/reviews.ts'

/** What patches and the pages of listings find of the directory on the page. */
export function publishNames(): void {
  publishTabs()
  publishStore()
  publish(decorations, [], {
    _createHtmlMlImg: 'categoryIcon',
    _createHtmlBgImg: 'listingIcon',
    _createHtmlDistance: 'distance',
    _createHtmlVaucherImg: 'voucherMark',
  })
  publish(listingExtras, [], {
    directory_addionalFunctions: 'functionsOf',
    directory_functionButtons: 'functionButtons',
    directory_detailShow: 'pageShown',
    directory_reviewSystemRender: 'redrawStars',
  })
  publish(directoryMap, [], {
    location_directory_detail: 'current',
    directoryDetails_list: 'shown',
    marker_image: 'markerPicture',
    initMapContainerConfig: 'createMap',
    CreateDirectoryPanelMap: 'openAll',
    ShowMap: 'openCurrent',
    ClickOnInfo: 'openListing',
    html_substr: 'cutHtml',
    SendInternalPush: 'showSent',
  })
  publish({
    HtmlDirectoryMapHelper: {
      CreateHtmlVaucherImg: (flag: unknown) => decorations.voucherMark(flag),
      CreateHtmlDistance: (miles: unknown) => decorations.distance(miles),
    },
  })
  publish(reviews)
  addOlderNames(ReviewModule, {
    _title: 'title',
    _type: 'type',
    _objectID: 'objectID',
    _callback_onHide: 'onHide',
    _myReview: 'myReview',
    _reviewAvg: 'average',
  })
}

function publishTabs(): void {
  publish(directoryTab, [], {
    CreateDirectoryPanel: 'describe',
    _fillOutStandardSection: 'gridEntries',
  })
  publish(favouritesTab, [], { CreateDirectoryPanelFavourites: 'describe' })
  publish(headTab, [], {
    createDirectoryHeadPanel: 'describe',
    createDirectoryHeadList: 'createList',
  })
  publish(directionTab, [], { createDirectionView: 'describe' })
  publish(directoryLists, [], { CreateDirectoryListPanel: 'create' })
  publish(fixedLayout, [], {
    createDirectoryDetailWithInternalTemplate: 'open',
    addDirectoryFavoriteItem: 'addFavourite',
  })
}

function publishStore(): void {
  publish(directoryData, [], {
    json_DirectoryData: 'featured',
    directoryListIdHasOneItem: 'singleLists',
    getDirectoryData: 'fetchFeatured',
    getDirectoryHeadDirectoryData: 'fetchHead',
  })
  const [DIRECTORY_REPOSITORY, DirectoryHelper] = [{}, {}]
  moveMembers(directoryStore, DIRECTORY_REPOSITORY, {
    SaveGlobal: 'saveAll',
    GetAllGlobal: 'all',
    GetList: 'list',
    SaveSimpleList: 'saveCategories',
    SaveDetails: 'saveListings',
    SetFavorite: 'addFavourite',
    GetAllFavorites: 'favourites',
    DeleteFavorite: 'removeFavourite',
    SaveDetailPage: 'saveListing',
    FetchLocation: 'fetchListing',
    DownloadList: 'download',
  })
  moveMembers(favouritesBadge, DirectoryHelper, {
    FavouritesLength: 'count',
    FillOutFavouritesBadge: 'show',
  })
  publish({ DIRECTORY_REPOSITORY, DirectoryHelper })
}
