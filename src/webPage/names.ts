import { publish } from '../core/publish.ts'
import { addOlderNames, moveMethods } from '../core/publishedMethods.ts'
import { webPage } from './webPage.ts'

/** What patches find of web pages on the page. */
export function publishNames(): void {
  moveMethods(webPage.WebviewWidget, { _mainPanel: 'page' })
  addOlderNames(webPage.WebviewWidget, { _tab: 'tab', _url: 'url', _isMainTab: 'isMainTab' })
  publish(webPage)
}
