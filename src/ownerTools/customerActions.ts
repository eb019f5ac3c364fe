import { html, nothing } from 'lit-html'
import type { Tab } from '../core/types.ts'
import type { Row } from '../forms/index.ts'
import type { Panel } from '../screen/index.ts'
import { listRow } from '../ui/listRow.ts'
import { actionKinds, type CustomerAction } from './actionKinds.ts'
import { openAction } from './actionPage.ts'
import { ownerList, type OwnerTabOptions } from './ownerList.ts'

/** What the customers have ordered, booked and sent, for the owner to deal with. */
export const customerActions = {
  createUserActionsWidget(title: string, options: OwnerTabOptions, _tabId: string, tab: Tab): Panel {
    return ownerList('Actions', { ...tab, label: title }, options.isMainTab === true, {
      service: 'userActions.php',
      params: {
        action: 'get_many_user_actions',
        filter: 'form | takeaway | booking | shoporder',
      },
      apiProcessEach: (row) => ({ ...actionKinds.describe(row as unknown as CustomerAction) }),
      row: (row) => drawRow(row as unknown as CustomerAction),
      emptyText: 'No User Actions',
      search: 'name',
      onTap: (row, redraw) => showDetails(row, redraw),
    })
  },
}

function showDetails(row: Row, redraw: () => void): void {
  const action = row as unknown as CustomerAction
  void openAction(action.action_id, actionKinds.titleOf(action), (isCompleted) => {
    action.action_completed = isCompleted ? 1 : 0
    redraw()
  })
}

function drawRow(action: CustomerAction) {
  const { action_id, name, date, icon, extra_info } = action
  const isCompleted = actionKinds.isCompleted(action)
  return listRow({
    cls: 'userAction_row',
    title: name,
    text: html`${date}<br />${extra_info}`,
    icon: html`<div class=${icon}><span class="action_row_type_img"></span></div>`,
    aside: html`<div
      id=${action_id}
      class=${isCompleted ? 'complete_action' : 'incomplete_action'}
      role=${isCompleted ? 'img' : nothing}
      aria-label=${isCompleted ? 'Complete' : nothing}
    ></div>`,
  })
}
