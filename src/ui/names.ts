import { publishModule } from '../core/publish.ts'
import { dateTools } from './dateTools.ts'
import { globalLocalisations } from './globalLocalisations.ts'
import { LocaliseText, localiseText, localiseTextData } from './localiseText.ts'
import { localTime } from './localTime.ts'

/** What patches, content and the native shell find of the texts and controls on the page. */
export function publishNames(): void {
  publishModule('', { LocaliseText, localiseText, localiseTextData, globalLocalisations, localTime })
  publishModule('tools', { date: dateTools })
}
