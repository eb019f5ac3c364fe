import { publish } from '../core/publish.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { contentAudio } from './contentAudio.ts'
import { contentHtml } from './contentHtml.ts'
import { contentPage } from './contentPage.ts'
import { favourites } from './favourites.ts'

/** What content of a single customer's app calls. */
const forms = {
  async showPopupSelectLevel(alertLevel?: number): Promise<void> {
    const screen = await fetchScreen(import('./levelForm.ts'))
    screen?.showLevelForm(Number(alertLevel))
  },
}

export function publishNames(): void {
  publish(contentPage, [], {
    createBlobView: 'describe',
    showMoreBlobPanel: 'open',
    getBlobTabByTabId: 'findTab',
    __content_bindYoutubeLinks: 'bindVideos',
  })
  publish(contentHtml, [], { _blob_getHtmlForDisplay: 'prepare' })
  publish(contentAudio, [], { g_audio_for_blob: 'player', __blob_stopAudio: 'stop' })
  publish(favourites, [], {
    createBlobFavoritePanel: 'describe',
    showMoreBlobFavouritePanel: 'open',
    _populateBlobFavouritesStore: 'rows',
    addBlobToFavorite: 'add',
    removeBlobToFavorite: 'remove',
  })
  publish(forms)
}
