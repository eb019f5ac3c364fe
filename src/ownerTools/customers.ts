import { html } from 'lit-html'
import type { Tab } from '../core/types.ts'
import { openCustomerThread } from '../messages/index.ts'
import type { Panel } from '../screen/index.ts'
import { listRow } from '../ui/listRow.ts'
import { ownerList, type OwnerTabOptions } from './ownerList.ts'

/** The users of the owner's app, to write to. */
export const customers = {
  createUserCRMWidget(title: string, options: OwnerTabOptions, _tabId: string, tab: Tab): Panel {
    return ownerList('CRM', { ...tab, label: title }, options.isMainTab === true, {
      service: 'getTabs_crmUsers.php',
      row: ({ label }) =>
        listRow({
          title: html`<span class="userCRM_rowName">${String(label ?? '')}</span>`,
          icon: html`<span class="crm_user"></span>`,
        }),
      cls: 'leads-on crmUsers',
      emptyText: 'No Users',
      search: 'label',
      onTap: ({ user_id, label }) => openCustomerThread(String(user_id), String(label ?? '')),
    })
  },
}
