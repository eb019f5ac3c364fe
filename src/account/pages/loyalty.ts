import { html, type TemplateResult } from 'lit-html'
import { calls } from '../../core/calls.ts'
import { isRecord, recordsIn } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { prices } from '../../core/prices.ts'
import { savedCopies } from '../../core/savedCopies.ts'
import { state } from '../../core/state.ts'
import { Panel } from '../../screen/index.ts'
import { helpers } from '../../services/helpers.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { stateButton, stateView } from '../../ui/stateView.ts'
import { withCode } from '../../ui/withCode.ts'

const text = localiseText.from('tab-account-loyalty', { case: 'title' })

/** Whether customers can order here, and earn credit with it or still have some. */
export function hasOrderLoyalty(): boolean {
  if (!calls.account_getLoyalty) return false
  return orderCredit() > 0 || parseInt(String(state.json_AboutInfo?.loyalty_percent)) > 0
}

/** What the user has earned: with orders, and in each loyalty tab. */
export function loyaltyPage(): Panel {
  const panel = new Panel({ cls: 'account_loyalty', scroll: true })
  const draw = () => {
    const rows = [...(hasOrderLoyalty() ? [orderRow()] : []), ...tabRows(draw)]
    panel.setContent(rows.length > 0 ? html`${rows}` : stateView('empty'))
  }
  return panel.on('show', draw)
}

function orderCredit(): number {
  return calls.account_getLoyalty?.() ?? 0
}

function orderRow(): TemplateResult {
  const balance = `${text('label|balance', { case: 'sentence' })}: ${prices.formatPriceWithSymbol(orderCredit())}`
  return row(text('title|order loyalty'), balance, text('button|redeem'), () =>
    withCode('menu', () => calls.redeem?.()),
  )
}

/** Each loyalty tab that the app still has, with what the user has earned there. */
function tabRows(onReturn: () => void): TemplateResult[] {
  const saved = readJson(savedCopies.getAppConfInfoSaved('loyalty'))
  return recordsIn(saved).flatMap(({ loyalty_tab_id: id, loyalty_tab_info: info }) => {
    const tabId = String(id)
    const tab = helpers.isTabActive(tabId) && dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)
    if (!tab) return []
    const earned = calls.loyaltyAmounts?.(calls.loyaltyTotals?.(tabId) ?? {}, '', '', '').trim()
    const body = earned
      ? html`${text('label|you have earned', { case: 'sentence' })}: <br />${earned}`
      : ownerHtml(invitationOf(info))
    const show = () => calls.openLoyaltyTab?.(tab.label, tabId, false, { onBackFunction: onReturn })
    const open = () => withCode('loyalty', show)
    return [row(tab.label, body, text('button|open'), open)]
  })
}

function invitationOf(info: unknown): string {
  const messages = isRecord(info) && info.messages
  return isRecord(messages) && typeof messages.loyalty === 'string' ? messages.loyalty : ''
}

function row(title: string, body: string | TemplateResult, label: string, onTap: () => void): TemplateResult {
  return html`<div class="action_row action_type_loyalty new_loyalty_container">
    <span class="action_row_type_img"></span>
    <div class="action_row_text">
      <h2 class="action_row_title new_loyalty_title">${title}</h2>
      <div class="action_date_time new_loyalty_body">${body}</div>
    </div>
    ${stateButton(label, onTap, 'new_loyalty_redeem_button')}
  </div>`
}
