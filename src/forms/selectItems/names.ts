import { addMethods } from '../../core/publishedMethods.ts'
import { FormWidget } from '../form.ts'
import { recordChooser } from './chooseRecords.ts'
import { displayTemplates } from './displayTemplates.ts'
import { scrollBack } from './field.ts'

/** What patches find of the records that a form picks from a service's list. */
export function publishSelectItemNames(): void {
  addMethods(FormWidget, displayTemplates, {
    _resolveFormTemplate: 'resolve',
    _resolveChargeBasisTemplate: 'chargeBasis',
    _resolveGenaresHotelChargeBasis: 'hotelChargeBasis',
    _resolveImageArray: 'images',
  })
  addMethods(FormWidget, recordChooser, {
    _setupSelectItemList: 'open',
    _showSelectItemList: 'showList',
    _selectListItemTap: 'showDetails',
    _toggleSelectedListItem: 'toggle',
  })
  addMethods(FormWidget, scrollBack, { _setupScrollToField: 'note' })
}
