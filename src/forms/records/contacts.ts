import { html } from 'lit-html'
import { phone, type Contact } from '../../bridge/phone.ts'
import { smsComposer } from '../../composers/index.ts'
import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { jsonOf } from '../../core/request.ts'
import { resolveApi, type TypedValue } from '../../core/tools/resolveApi.ts'
import type { Item } from '../../screen/index.ts'
import { openTabScreen, TabScreen, type TabScreenOptions } from '../../shell/tabScreen.ts'
import { alerts } from '../../ui/alerts.ts'
import { button } from '../../ui/button.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import { recordLists } from './openRecordList.ts'
import type { ViewDataWidget } from './recordList.ts'
import type { Row } from './types.ts'

/** Where the text of the message comes from: it is the `value` itself, or a service answers with it. */
type MessageSource =
  | { type: 'string'; value: string }
  | { type: 'api'; value: { url: string; params?: Record<string, TypedValue> } }

/** The phone's contacts. Those that are picked get a text message. */
class ContactsWidget extends TabScreen {
  private readonly list: ViewDataWidget
  private readonly source: MessageSource | undefined

  constructor(title: string, options: TabScreenOptions) {
    super('contacts', 'contacts', title, options)
    const settings = readJson(this.tab?.opt)
    this.source = isRecord(settings) ? (settings.message as MessageSource | undefined) : undefined
    this.list = new recordLists.ViewDataWidget(title, {
      tab: this.tab,
      editMode: 'list',
      dataObject: { data: [] },
      emptyText: 'No Contacts Found',
      row: (contact) => html`<div class="contactWidget_row">${(contact as Contact).name?.formatted}</div>`,
      multiSelect: true,
    })
    const send = button.createHeaderConfig({ text: 'Send', handler: () => void this.send() })
    this.buttons = [{ xtype: 'spacer' }, send]
  }

  override body(): Item {
    return this.list.panel
  }

  override onShow(): void {
    const failed = (reason?: unknown) => console.warn('contacts error', reason)
    const plugin = phone()?.plugins.contacts
    if (plugin) plugin.find('', (contacts) => this.list.reload(contacts as Row[]), failed)
    else failed()
  }

  async send(): Promise<void> {
    const contacts = this.list.selection.map(({ data }) => data as Contact)
    if (contacts.length === 0) {
      alerts.alert('No Contacts Selected', 'Please select one or more contacts.')
      return
    }
    const numbers = contacts
      .flatMap(({ phoneNumbers }) => phoneNumbers ?? [])
      .flatMap(({ type, value }) => (type === 'mobile' ? value : []))
    if (numbers.length === 0) {
      alerts.alert('No Mobile Numbers Found', 'None of the selected contacts have mobile numbers')
      return
    }
    const message = await messageFrom(this.source)
    new smsComposer.TextMessage({ send: { numbers: numbers.join(','), message } })
  }
}

export function openContacts(title: string, options: TabScreenOptions = {}) {
  // Unless it is asked to, it doesn't show itself.
  return openTabScreen(new ContactsWidget(title, options), { show: false, ...options })
}

/** Empty when there is none: the composer says so. */
async function messageFrom(source: MessageSource | undefined): Promise<string> {
  if (source?.type === 'string') return source.value
  if (source?.type !== 'api') return ''
  const { url, params = {} } = source.value
  const reply = await waitingRequest(url, { form: resolveApi.resolveAPI(params) }, 'Please wait...')
  const answer = jsonOf(reply)
  if (isRecord(answer) && answer.message) return String(answer.message)
  const problem =
    reply.ended === 'answer' ? 'error_invalid_response(form_api)' : 'error_no_response(form_api)'
  console.warn(problem, reply)
  return ''
}
