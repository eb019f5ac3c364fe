import type { Feature } from '../core/feature.ts'
import { publishNames } from './names.ts'
import { updateWebPages, webPage } from './webPage.ts'
import './webPage.css'

export const feature: Feature = {
  publish: publishNames,
  onUserChange({ hasLeft }) {
    // A logout forgets the e-mail right after the session: no page must be told of it once more.
    if (hasLeft) queueMicrotask(updateWebPages)
    else updateWebPages()
  },
  calls: { updateWebPages },
  tabTypes: {
    webview: {
      bar: (tab) => webPage.createWebviewWidget(tab.label, { tab, isMainTab: true }) || undefined,
      list: (tab) => webPage.createWebviewWidget(tab.label, { tab }),
      buttons: () => [],
    },
  },
}
