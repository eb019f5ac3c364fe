import { publish } from '../core/publish.ts'
import { addOlderNames, moveMethods } from '../core/publishedMethods.ts'
import { bars } from './bars.ts'
import { home } from './home.ts'
import { HomeWidget } from './homeWidget.ts'

/** What patches and the owner's tiles find of the home tab on the page. */
export function publishNames(): void {
  publish(home, [], { createHomeWidgetTab: 'open' })
  publish(bars)
  moveMethods(HomeWidget, {
    _mainPanel_carousel: 'pictures',
    _mainPanel_newsTicker: 'newsTicker',
    _didTapCarouselBackground: 'pictureTapped',
    _didTapNewsTicker: 'newsTapped',
    _didTapNewsTickerListItem: 'newsChosen',
    _getBackgroundStyle: 'backgroundStyle',
    _showIosTrackingAlert: 'askForTracking',
  })
  addOlderNames(HomeWidget, {
    _tab: 'homeTab',
    _tabContentData: 'homeContent',
    _carouselData: 'carouselData',
    _newsTickerData: 'newsData',
    _newsTickerModal: 'newsSheet',
  })
}
