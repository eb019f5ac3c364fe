import { publish, publishModule } from '../core/publish.ts'
import { addOlderNames, moveMethods } from '../core/publishedMethods.ts'
import { alerts } from './alerts.ts'
import { button } from './button.ts'
import { globalLocalisations } from './globalLocalisations.ts'
import { ImageMask, imageMask } from './imageMask.ts'
import { LocaliseText, localiseText, localiseTextData } from './localiseText.ts'
import { mask, type LoadingOptions } from './mask.ts'
import { toast } from './toast.ts'

/** What patches, content and the native shell find of the texts and controls on the page. */
export function publishNames(): void {
  publishModule('', { LocaliseText, localiseText, localiseTextData, globalLocalisations, button })
  moveMethods(LocaliseText, {
    _findString: 'find',
    _format: 'format',
    _applyCase: 'applyCase',
    _getStaticLanguageStrings: 'builtInStrings',
  })
  addOlderNames(LocaliseText, {
    _country: 'country',
    _lang: 'language',
    _languageStrings: 'strings',
    _fetchCompleted: 'hasFetched',
  })
  publishModule('tools', { mask })
  publishModule('ui', alerts)
  publishModule('ui', { ImageMask, imageMask })
  publish({ LoadMask: (options?: LoadingOptions) => mask.show(options), HideMask: () => mask.hide() })
  publish(toast)
}
