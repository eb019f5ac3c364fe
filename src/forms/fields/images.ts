import { ActionSheet } from '../../screen/actionSheet.ts'
import { Button } from '../../screen/button.ts'
import { closeKeyboard } from '../../screen/fields.ts'
import { imagePicking } from '../../services/imagePicker.ts'
import type { FieldType } from '../fieldTypes.ts'
import type { FormWidget } from '../form.ts'
import { photos } from '../photos.ts'
import { PhotoField } from './photoField.ts'

/** Fields for photos. */
export const imageFields: Record<string, FieldType> = {
  image: {
    build({ name, label }, form) {
      const photo = new PhotoField({
        name,
        label,
        value: String(form.record?.[name] ?? ''),
        addressOf: (value) => photos.addressOf(value),
      })
      if (photos.areFiles()) offerCamera(photo, form)
      else offerFiles(photo, form)
      // What "hidden" hides is the first part: the photo stays.
      return [{ xtype: 'component' }, photo]
    },
  },
}

function offerCamera(photo: PhotoField, form: FormWidget): void {
  const { name } = photo
  const clear = { text: 'Clear Photo', handler: () => photos.clear(form, name) }
  const isFilled = photos.isPicture(photo.getValue())
  photo.on('tap', () => {
    closeKeyboard()
    new ActionSheet({
      buttons: [
        { text: 'Take Photo', handler: () => photos.capture(form, name) },
        { text: 'Choose Photo', handler: () => photos.capture(form, name, 'library') },
        ...(isFilled ? [clear] : []),
        { text: 'Cancel' },
      ],
    }).show()
  })
}

function offerFiles(photo: PhotoField, form: FormWidget): void {
  const { name } = photo
  const picker = new imagePicking.ImagePicker({
    button_element: photo.el,
    // The same picture may be chosen again after it was cleared.
    clear_after_success: true,
    success_callback(picture) {
      photos.serve(form, name)
      void photos.keep(form, picture)
    },
  })
  picker.setup()
  photo.on('tap', () => picker.getFileInputElement().click())
  const clear = new Button({
    id: `clearImageButton_${name}`,
    cls: 'clearImageButton',
    ui: 'plain',
    text: 'Clear Image',
    handler: () => photos.clear(form, name),
  })
  photo.el.append(clear.el)
}
