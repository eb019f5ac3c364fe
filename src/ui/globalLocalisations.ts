import { texts } from '../screen/texts.ts'
import { localiseText } from './localiseText.ts'

/** The texts that the screen layer keeps itself. */
export const globalLocalisations = {
  start(): void {
    localiseText.events.on('update', () => globalLocalisations.apply())
  },

  apply(): void {
    texts.pickerDone = localiseText.getText('picker|button|done', { case: 'title' })
    texts.pickerCancel = localiseText.getText('picker|button|cancel', { case: 'title' })
    texts.fieldRequired = localiseText.getText('form|text|please fill in this field', { case: 'sentence' })
  },
}
