import './browser.css'
import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import { ChildBrowser, childbrowser } from './childBrowser.ts'
import { pageAddress } from './pageAddress.ts'
import { externalLinks, openWebPage, webPages } from './webPages.ts'

/** No web page opens before the app stands: what opens them comes when it does. */
export const feature: Feature = {
  publish() {
    publish(externalLinks, [], { __webviewWidget_didClickWebappExternalLink: 'allowReturn' })
    publishModule('native.browser', webPages)
    publishModule('native.browser', pageAddress)
    publishModule('webapp', { ChildBrowser, childbrowser })
  },
  calls: { openWebPage },
}
