import { publish } from '../core/publish.ts'
import { addMethods, addOlderNames } from '../core/publishedMethods.ts'
import { listFunctions } from '../core/tools/template.ts'
import { FormWidget } from './form.ts'
import { formData } from './formData.ts'
import { publishFieldNames } from './fields/names.ts'
import { FormField } from './formField.ts'
import { forms } from './openForm.ts'
import { replies } from './replies.ts'
import { publishSelectItemNames } from './selectItems/names.ts'
import { publishSendingNames } from './sending/names.ts'
import { typedValues } from './typedValues.ts'

/** What patches find of forms on the page. */
export function publishNames(): void {
  publish(forms)
  publish(listFunctions)

  addOlderNames(FormWidget, {
    _widgetID: 'widgetID',
    _tab: 'tab',
    _fieldArray: 'fields',
    _formData: 'record',
    _autosave: 'autosave',
    _crumbs: 'crumbs',
    _apiStore: 'apiStore',
    _updateAndHide: 'close',
    _update: 'reloadParent',
    _reset: 'reset',
    _submitValidationCheck: 'isValid',
    bcClose: 'closeFromCrumb',
  })
  addOlderNames(FormField, { field: 'control', fieldParts: 'parts' })

  addMethods(FormWidget, formData, { _getFormData: 'gather', _save: 'save' })
  addMethods(FormWidget, typedValues, { _resolveType: 'resolve', _resolveFields: 'resolveAll' })
  addMethods(FormWidget, replies, { _resolveResponse: 'read', _doResponseAction: 'act' })

  publishFieldNames()
  publishSendingNames()
  publishSelectItemNames()
}
