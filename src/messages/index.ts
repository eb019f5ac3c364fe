/** The message centre for other features. */
import { childPanels } from '../shell/page.ts'
import { messageCentre } from './messageCentre.ts'

/** Opens the thread of a customer, as the business sees it. */
export function openCustomerThread(customer: string | number, name: string): void {
  childPanels.updateBackButtonAttributes()
  messageCentre.showMoreMessageCentre(
    {
      tab_id: '10000000',
      tab_parent_id: '',
      name: 'messageCentre',
      label: name,
      user_id: customer,
      crm_message: true,
    },
    name,
  )
}
