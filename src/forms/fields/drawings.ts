import { platformInfo } from '../../core/platformInfo.ts'
import { Sketch } from '../../ui/sketch.ts'
import type { FieldType } from '../fieldTypes.ts'
import { enter } from './enter.ts'
import { PictureField } from './pictureField.ts'

/** Android measures the page anew once its keyboard has closed. */
const keyboardTime = 300

/** Fields for drawings and signatures, which are kept as PNG in Base64. */
export const drawingFields: Record<string, FieldType> = {
  sketch: drawing('drawing'),
  signature: drawing('signature', 200),
}

function drawing(kind: string, height?: number): FieldType {
  return {
    autosave: 'state',
    build({ id, name, label }, form) {
      const field = new PictureField({
        name,
        label,
        value: String(form.record?.[name] ?? ''),
        cls: 'sketchField',
        hint: `Tap to add ${kind}...`,
        previewCls: `form_sketchPreview ${kind}`,
        addressOf: (value) => value && `data:image/png;base64,${value}`,
      })
      field.control.id = `sketch${id}`
      field.control.classList.add('form_sketchButton')
      let opening: ReturnType<typeof setTimeout> | undefined
      field.on('tap', () => {
        clearTimeout(opening)
        // Closes the phone's keyboard, and the sketch gives the focus back.
        field.focus()
        const onDone = (picture: string | false) => enter(field, picture || '')
        const sketch = new Sketch({ title: label, data: field.getValue(), height, onDone })
        opening = setTimeout(
          () => sketch.show(),
          platformInfo.isDeviceOs(platformInfo.ANDROID) ? keyboardTime : 0,
        )
      })
      return field
    },
  }
}
