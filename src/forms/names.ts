import { publish } from '../core/publish.ts'
import { addMethods, addOlderNames } from '../core/publishedMethods.ts'
import { listFunctions } from '../core/tools/template.ts'
import { apiFields } from './apiFields.ts'
import { dependencies } from './dependencies.ts'
import { dynamicTitles } from './dynamicTitle.ts'
import { equations } from './equations.ts'
import { formData } from './formData.ts'
import { publishFieldNames } from './fields/names.ts'
import { FormWidget } from './form.ts'
import { FormField } from './formField.ts'
import { forms } from './openForm.ts'
import { replies } from './replies.ts'
import { selectData } from './selectData.ts'
import { publishSelectItemNames } from './selectItems/names.ts'
import { publishSendingNames } from './sending/names.ts'
import { subforms } from './subforms.ts'
import { totals } from './totals.ts'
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
    _dynamicTitleValue: 'dynamicTitle',
    _submitValidationCheck: 'isValid',
    bcClose: 'closeFromCrumb',
  })
  addOlderNames(FormField, { field: 'control', fieldParts: 'parts' })

  addMethods(FormWidget, formData, { _getFormData: 'gather', _save: 'save', _delete: 'remove' })
  addMethods(FormWidget, dependencies, { _dependency_check: 'check' })
  addMethods(FormWidget, equations, { _equation_calculate: 'calculate' })
  addMethods(FormWidget, selectData, { _selectData_reload: 'reload' })
  addMethods(FormWidget, apiFields, { _apiField_reload: 'reload' })
  addMethods(FormWidget, dynamicTitles, { _updateTitle: 'update' })
  addMethods(FormWidget, subforms, { _showSubform: 'open' })
  addMethods(FormWidget, totals, { _field_total_count__value: 'count', _field_total_sum__value: 'sum' })
  addMethods(FormWidget, typedValues, { _resolveType: 'resolve', _resolveFields: 'resolveAll' })
  addMethods(FormWidget, replies, { _resolveResponse: 'read', _doResponseAction: 'act' })

  publishFieldNames()
  publishSendingNames()
  publishSelectItemNames()
}
