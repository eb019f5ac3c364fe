import { html, nothing, type TemplateResult } from 'lit-html'
import { calls } from '../../core/calls.ts'
import { isRecord } from '../../core/isRecord.ts'
import { person } from '../../core/person.ts'
import { jsonOf, patience, request, type Reply } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import type { Tab } from '../../core/types.ts'
import { Panel } from '../../screen/index.ts'
import { userSession } from '../../services/session.ts'
import { openPage } from '../../shell/page.ts'
import { actionDetails } from '../../ui/actionDetails.ts'
import { alerts } from '../../ui/alerts.ts'
import { LoadedList } from '../../ui/loadedList.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { stateButton } from '../../ui/stateView.ts'
import { whileMasked } from '../../ui/whileMasked.ts'
import { withCode } from '../../ui/withCode.ts'
import { describeAction, type ActionRecord } from './pastActions.ts'

const usualFilter = 'takeaway | booking | shoporder | form'

const text = localiseText.from('tab-account-history', { case: 'title' })

/** What the user has ordered, booked and sent. Each look at it asks the server again. */
export function historyPage(tab: Tab | undefined): Panel {
  const list: LoadedList<ActionRecord> = new LoadedList<ActionRecord>({
    cls: 'oddevenlist',
    // A failure that comes when the user has left the page is no news any more.
    load: () => fetchActions(tab, () => list.store.getCount() > 0 || !list.isVisible()),
    row: drawRow,
    emptyText: html`<div class="eventsEmptyText">${text('text|no past actions')}</div>`,
    onTap: (action) => void openDetails(action, tab),
  })
  let isKnown = false
  return new Panel({
    cls: 'user_action_history',
    scroll: true,
    items: [list],
    listeners: {
      show: () => {
        // At the first look the list loads by itself.
        if (isKnown) void list.load()
        isKnown = true
      },
    },
  })
}

async function fetchActions(
  tab: Tab | undefined,
  isQuiet: () => boolean,
): Promise<ActionRecord[] | undefined> {
  await userSession.refreshAccessToken()
  const form = {
    appcode: settings.appcode,
    action: 'get_user_actions',
    user: 'app_user',
    user_id: userSession.getUserId(),
    filter: tab?.accountHistoryFilter || usualFilter,
    authString: userSession.getAuthString(),
  }
  const asked = request(`${settings.serviceURL}userActions.php`, { form, timeout: patience })
  const reply = await person.ifStillHere(asked)
  if (!reply) return undefined
  const actions = actionsIn(reply)
  if (actions || isQuiet()) return actions
  if (reply.ended === 'answer') alerts.alertApiError(120)
  else alerts.alertConnectionError(200)
  return undefined
}

function actionsIn(reply: Reply): ActionRecord[] | undefined {
  const answer = jsonOf(reply) as ActionRecord[] | { status?: unknown } | null | undefined
  if (Array.isArray(answer)) return answer.filter(isRecord)
  return answer?.status === 'fail' ? [] : undefined
}

function drawRow(record: ActionRecord): TemplateResult {
  const { kind, title, date, status, isWarning, order } = describeAction(record)
  return html`<div class="action_row ${kind}">
    <span class="action_row_type_img"></span>
    <div class="action_row_text">
      <div class="action_row_title">
        <span>${title}</span>
        ${status ? html`<span class="action_row_status ${isWarning ? 'error' : ''}">${status}</span>` : nothing}
      </div>
      <div class="action_date_time">${date}</div>
      <div class="action_row_buttons">
        <span class="action_row_details">${text('button|details')}</span>
        ${order ? stateButton(text('button|order'), () => withCode('menu', () => orderAgain(order))) : nothing}
      </div>
    </div>
  </div>`
}

function orderAgain(order: Record<string, unknown>): void {
  if (calls.loadOrder) void calls.loadOrder(order)
  // The owner has taken the menu out of the app.
  else alerts.alert('Warning', 'The items in this order are no longer available.')
}

async function openDetails(record: ActionRecord, tab: Tab | undefined): Promise<void> {
  const reply = await person.ifStillHere(whileMasked(fetchDetails(record), { msg: 'Loading action...' }))
  if (!reply) return
  if (reply.ended !== 'answer') {
    console.warn('The details of an action could not be loaded', reply)
    alerts.alertConnectionError()
    return
  }
  const { detailsTitle: title } = describeAction(record)
  const content = await person.ifStillHere(actionDetails(reply.text))
  if (content) openPage({ tab, title, cls: 'action_page', items: [{ content }] })
}

async function fetchDetails({ action_id }: ActionRecord): Promise<Reply> {
  await userSession.refreshAccessToken()
  const form = {
    appcode: settings.appcode,
    action_id,
    completed: 'fetching',
    authString: userSession.getAuthString(),
  }
  return request(`${settings.serviceURL}getAction.php`, { form, timeout: patience })
}
