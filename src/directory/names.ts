import { publish } from '../core/publish.ts'
import { addOlderNames } from '../core/publishedMethods.ts'
import { decorations } from './decorations.ts'
import { directionTab } from './directionTab.ts'
import { directoryData } from './directoryData.ts'
import { DIRECTORY_REPOSITORY } from './directoryStore.ts'
import { directoryTab } from './directoryTab.ts'
import { DirectoryHelper } from './favourites.ts'
import { favouritesTab } from './favouritesTab.ts'
import { fixedLayout } from './fixedLayout.ts'
import { headTab } from './headTab.ts'
import { listingExtras } from './listings/extras.ts'
import { directoryLists } from './listings/listTab.ts'
import { directoryMap } from './maps/directoryMap.ts'
import { ReviewModule, reviews } from './reviews/reviews.ts'

export function publishNames(): void {
  publish({ DIRECTORY_REPOSITORY, DirectoryHelper })
  for (const record of [directoryTab, favouritesTab, headTab, directionTab, fixedLayout]) publish(record)
  publish(directoryData)
  publish(decorations)
  publish(directoryLists)
  publish(listingExtras)
  publish(directoryMap)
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
