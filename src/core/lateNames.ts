import { dataStores } from './dataStores.ts'
import type { Feature } from './feature.ts'
import { publish, publishModule } from './publish.ts'
import { moveMethods } from './publishedMethods.ts'
import { QueryString, queryString } from './queryString.ts'
import { Debounce, debounce } from './tools/debounce.ts'
import { hashParams } from './tools/hashParams.ts'
import { imageUrl } from './tools/imageUrl.ts'
import { objectTools } from './tools/object.ts'
import { printable } from './tools/printable.ts'
import { resolveApi } from './tools/resolveApi.ts'
import { urlTools } from './tools/url.ts'

/** Tools that only features and code outside use: they come once the app stands. */
export const feature: Feature = {
  publish() {
    publish(dataStores, ['followOtherWindows'])
    publish(resolveApi)
    publish(printable)
    publishModule('', { QueryString, queryString })
    publishModule('tools', { object: objectTools, hashParams, imageUrl, Debounce, debounce })
    moveMethods(Debounce, { _shouldPreventEvent: 'isRefused' })
    publishModule('tools.string', { url: urlTools })
  },
}
