import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import { moveMethods } from '../core/publishedMethods.ts'
import { AccordionLayout } from './accordion.ts'
import { ImageViewer } from './imageViewer.ts'
import { ModalActionSheet } from './modalActionSheet.ts'
import { Sketch } from './sketch.ts'
import { TitledPicker, TitledPickerSlot } from './titledPicker.ts'
import { valuePicker } from './valuePicker.ts'

/**
 * Controls that the screens which use them import. This only puts their names on the page, for content, patches and the
 * native shell.
 */
export const feature: Feature = {
  publish() {
    publishModule('ui', { AccordionLayout, ImageViewer, ModalActionSheet, TitledPicker, TitledPickerSlot })
    moveMethods(ModalActionSheet, {
      _handleItemTap: 'itemTapped',
      _handleButtonPress: 'buttonPressed',
      _convertButtonsToButtonItems: 'buttonItems',
    })
    publishModule('view', { Sketch })
    publish(valuePicker)
  },
}
