import { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { fieldFamilies } from '../fieldTypes.ts'
import { addMethods } from '../../core/publishedMethods.ts'
import { publish, publishModule } from '../../core/publish.ts'
import { addressSearch } from '../../services/addressLookup.ts'
import { imagePicking } from '../../services/imagePicker.ts'
import { photos } from '../photos.ts'
import { FormImagePromise, olderPhotos } from '../photos/olderPhotos.ts'
import { addressPicker } from './address.ts'
import { choices } from './choices.ts'
import { dateGroups } from './dates.ts'

/** What patches find of the types of fields: the method `_field_email` makes what a field of the type "email" draws. */
export function publishFieldNames(): void {
  for (const family of fieldFamilies()) {
    for (const [name, type] of Object.entries(family)) {
      const builder = {
        // Read now: a patch that wraps it must not end up calling itself.
        get build() {
          const build = type.build.bind(type)
          return (form: FormWidget, field: FormField) => build(field, form)
        },
        set build(build) {
          type.build = (field, form) => build(form, field)
        },
      }
      addMethods(FormWidget, builder, { [`_field_${name}`]: 'build' })
    }
  }

  addMethods(FormWidget, choices, { _field_select_drawTiles: 'drawTiles' })
  addMethods(FormWidget, dateGroups, {
    _initialiseDatePickers: 'fillDefaults',
    _validateDatePickers: 'check',
  })
  addMethods(FormWidget, photos, {
    _capturePhoto: 'capture',
    _capturePhoto_sucess: 'keep',
    _capturePhoto_fail: 'giveUp',
    _clearPhoto: 'clear',
    _clean: 'removeUnused',
    _shouldUsePersistantImageStorage: 'areFiles',
  })
  addMethods(FormWidget, olderPhotos, {
    _build: 'build',
    _getWebappImageData: 'getPicture',
    _setWebappImageData: 'setPicture',
  })
  publish({ FormImagePromise })
  publish(addressPicker)
  publishModule('api', addressSearch)
  publishModule('webapp', imagePicking)
}
