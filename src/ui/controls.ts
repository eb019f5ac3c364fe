import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import { ImageViewer } from './imageViewer.ts'
import { ModalActionSheet } from './modalActionSheet.ts'
import { Sketch } from './sketch.ts'
import { valuePicker } from './valuePicker.ts'

/**
 * Controls that the screens which use them import. This only puts their names on the page, for patches: no tab type needs
 * it, so it is fetched when everything is.
 */
export const feature: Feature = {
  publish() {
    publishModule('ui', { ImageViewer, ModalActionSheet })
    publishModule('view', { Sketch })
    publish(valuePicker)
  },
}
