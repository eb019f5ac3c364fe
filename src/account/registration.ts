import { whileBlocked } from '../core/blocked.ts'
import { isRecord } from '../core/isRecord.ts'
import { jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import type { Tab } from '../core/types.ts'
import type { FormOptions } from '../forms/index.ts'
import type { Panel } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { mask } from '../ui/mask.ts'

export interface RegistrationOptions extends Pick<FormOptions, 'submitSuccessFn'> {
  background?: unknown
}

/** The form by which visitors make an account, as the builder describes it. */
export class Registration {
  private fetching: Promise<Tab | undefined> | undefined
  private page: Panel | undefined

  /** Asks for the form ahead of its use; again, when it could not be had. */
  prefetch(): Promise<Tab | undefined> {
    this.fetching ??= fetchForm().then((form) => {
      if (!form) this.fetching = undefined
      return form
    })
    return this.fetching
  }

  /** Opens the form over the login. */
  async open(options: RegistrationOptions): Promise<void> {
    mask.show()
    const form = await whileBlocked(this.prefetch())
    mask.hide()
    if (!form) {
      alerts.alertConnectionError()
      return
    }
    const screen = await fetchScreen(import('./registrationPage.ts'))
    this.page = screen?.openRegistration(form, options)
  }

  close(): void {
    this.page?.hide({ type: 'fade' })
  }
}

async function fetchForm(): Promise<Tab | undefined> {
  const query = { appcode: settings.appcode, tab_form_type: 'create_user' }
  const answer = jsonOf(await request(`${settings.serviceURL}getTabs.php`, { query, timeout: patience }))
  const [form] = isRecord(answer) && Array.isArray(answer.tabs) ? (answer.tabs as unknown[]) : []
  return isRecord(form) ? (form as unknown as Tab) : undefined
}
