import { isRecord } from '../core/isRecord.ts'
import { jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import type { Tab } from '../core/types.ts'
import type { Panel, PanelConfig } from '../screen/index.ts'
import { openPage } from '../shell/page.ts'
import { showMore } from '../shell/showMore.ts'
import { alerts } from '../ui/alerts.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { FormWidget } from './form.ts'
import { backgroundOf } from './layout.ts'
import { backButtonOf, hasRecordButtons, titleBarOf } from './titleBar.ts'
import type { FieldMap, FormOptions } from './types.ts'

/** Forms, under the names by which patches make and open them. */
export const forms = {
  // The two files need each other: this one may come before the class is there.
  get FormWidget() {
    return FormWidget
  },

  /** The form of a tab: the card on the bar, or a page. */
  showMoreFormPanel(title: string, options: FormOptions = {}, tabId?: string): Panel {
    const form = new forms.FormWidget(title, options, tabId)
    if (!options.tab?.tab_blob && !options.fields && !options.parent) fetchFieldsWhenSeen(form)
    if (options.isMainTab) return form.panel
    if (hasRecordButtons(options)) return showAsPage(form)
    return (form.page = showMore(
      { ...pageOf(form), back: backButtonOf(form), listeners: { hide: () => form.leave() } },
      { tab: options.tab },
    ))
  },
}

/**
 * Opens a form as a page above what is on show. Its title bar has what its `submitType` asks for.
 *
 *     const form = openForm('Your address', {
 *       fields,
 *       submitFn: async (address, form) => {
 *         if (form.isValid() && (await send(address))) form.close()
 *       },
 *     })
 */
export function openForm(title: string, options: FormOptions = {}): FormWidget {
  const form = new forms.FormWidget(title, options)
  showAsPage(form)
  return form
}

function showAsPage(form: FormWidget): Panel {
  const { tab } = form
  return (form.page = openPage({ ...pageOf(form), ...titleBarOf(form), tab, onClose: () => form.leave() }))
}

function pageOf(form: FormWidget): PanelConfig {
  const { title, crumbs, panel } = form
  return {
    title,
    items: [panel],
    dockedItems: crumbs?.shouldDraw() ? [crumbs.bar] : [],
    bodyCls: 'tab_background_image',
    bodyStyle: backgroundOf(form),
  }
}

/** A tab that came without its fields asks for them when somebody looks at it, and again as long as it has none. */
function fetchFieldsWhenSeen(form: FormWidget): void {
  let isFetching = false
  const fetch = async () => {
    if (isFetching || form.fields.length > 0) return
    isFetching = true
    await fetchFields(form)
    isFetching = false
  }
  for (const event of ['render', 'activate']) form.panel.on(event, () => void fetch())
}

async function fetchFields(form: FormWidget): Promise<void> {
  const query = { appcode: settings.appcode, tab_id: form.tab?.tab_id }
  const reply = await waitingRequest(`${settings.serviceURL}getTabForm.php`, { query }, '')
  if (reply.ended !== 'answer') alerts.alertConnectionError(156)
  const answer = jsonOf(reply)
  const tab = isRecord(answer) ? (answer.tab as Partial<Tab> | undefined) : undefined
  if (isRecord(tab?.tab_blob) && !form.panel.destroyed) form.fill(tab.tab_blob as FieldMap)
}
