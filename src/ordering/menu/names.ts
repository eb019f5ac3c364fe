import { publish } from '../../core/publish.ts'
import { loyaltyCredit } from '../orders/credit.ts'
import { orderHistory } from '../orders/history.ts'
import { reorderedLine } from '../orders/reorderedLine.ts'
import { internalMode } from '../staff/internalMode.ts'
import { adding } from './adding.ts'
import { itemPage } from './itemPage.ts'
import { chosenLocation } from './chosenLocation.ts'
import { menuLocations } from './menuLocations.ts'
import { menuScreen } from './menuScreen.ts'

/** What patches find of the menu, past orders and the staff mode on the page. */
export function publishMenuNames(): void {
  for (const record of [menuScreen, itemPage, adding]) publish(record)
  publish(menuLocations, ['comeOnShow'])
  publish(chosenLocation, ['isAssumed', 'among', 'idFor', 'servingAll', 'serves', 'settle', 'pick', 'take'])
  for (const record of [orderHistory, reorderedLine, loyaltyCredit]) publish(record)
  publish({ InternalMode: internalMode })
}
