import { PictureField, type PictureFieldConfig } from './pictureField.ts'

/** The class of a field while it has a picture that was taken in this form. */
const takenCls = 'fieldEl_image_selected'

/** A photo, known by the text that stands for it. */
export class PhotoField extends PictureField {
  constructor(config: Omit<PictureFieldConfig, 'hint' | 'previewId' | 'previewCls'>) {
    super({
      ...config,
      hint: 'Tap to add image...',
      previewId: `image_${config.name}`,
      previewCls: 'form_imagePreview',
    })
    this.control.id = `form_imageButton_${config.name}`
    this.control.classList.add('form_imageButton')
  }

  take(reference: string): void {
    this.setValue(reference)
    this.addCls(takenCls)
  }

  override setValue(value: string): void {
    super.setValue(value)
    this.removeCls(takenCls)
  }
}
