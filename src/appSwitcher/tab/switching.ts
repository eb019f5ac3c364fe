import { Local } from '../../core/local.ts'
import { ownAppcode, settings } from '../../core/settings.ts'
import { Component, List } from '../../screen/index.ts'
import { openPage } from '../../shell/page.ts'
import { alerts } from '../../ui/alerts.ts'
import { listRow } from '../../ui/listRow.ts'

/** What the builder's service says to a login. */
export interface AppAuthResult {
  /** "success" for an owner, "appcodepass" for an app that anybody may look at, "fail". */
  auth_status?: string
  app_code?: string
  user_id?: string | number
  /** The app whose owner has logged in. */
  admin_appcode?: string | null
  /** The owner's apps, when there are several to choose from. */
  account_apps?: AccountApp[]
}

interface AccountApp {
  icon?: string
  app_code: string
  status?: string
}

/**
 * Opening another app: the player notes it in the local store and starts anew. `from` is the app to which the user comes
 * back; the next start looks for the note among its keys.
 */
export const switching = {
  /** Lets the owner choose one of their apps. With it come the tools to look after it. */
  openAppSelector(result: AppAuthResult, from = ownAppcode): void {
    if (!result.account_apps) {
      switching.loadCrmApp(result, from)
      return
    }
    const apps = new List<AccountApp>({
      cls: 'app_list oddevenlist leads-on',
      row: ({ icon, app_code, status }) => listRow({ title: app_code, icon, aside: status }),
      emptyText: 'No Apps Found',
      onTap: ({ app_code }) =>
        switching.loadCrmApp(
          { ...result, admin_appcode: app_code, app_code: `actionlist::${app_code}` },
          from,
        ),
    })
    apps.store.load(result.account_apps)
    const header = new Component({ cls: 'page_text', content: 'Select App' })
    openPage({ title: 'Apps', items: [header, apps] })
  },

  /** Opens an app with the owner's tools. */
  loadCrmApp({ app_code = '', user_id = '', admin_appcode }: AppAuthResult, from = ownAppcode): void {
    orTellWhyNot(from, () => {
      note(from, { appnew: app_code, user_id })
      switching.openAppPreview(app_code, 'CRM', { admin_appcode })
    })
  },

  /** Opens an app as its users see it. */
  openPlainApp({ app_code = '' }: AppAuthResult, from = ownAppcode): void {
    orTellWhyNot(from, () => {
      note(from, { appnew: app_code })
      switching.openAppPreview(app_code, 'Preview')
    })
  },

  /** Starts the player anew with an app that has been noted. */
  openAppPreview(
    appcode: string,
    type: 'Preview' | 'CRM',
    { admin_appcode = null }: Pick<AppAuthResult, 'admin_appcode'> = {},
  ): void {
    store(appcode, {
      changer_cachedLogin: 'false',
      previewApp_loginType: type,
      admin_appcode,
      last_appcode: 'changer',
    })
    settings.appcode = appcode
    location.reload()
  },
}

function note(from: string, choice: Record<string, unknown>): void {
  store(from, { prechanger_appcode: from, last_appcode: 'changer', ...choice })
}

function store(appcode: string, values: Record<string, unknown>): void {
  const ofApp = new Local(appcode)
  for (const [key, value] of Object.entries(values)) ofApp.setItem(key, String(value))
}

/** Without its notes the player would only start anew as it is. */
function orTellWhyNot(from: string, change: () => void): void {
  const ofApp = new Local(from)
  const before = ['prechanger_appcode', 'last_appcode', 'appnew', 'user_id'].map(
    (key) => [key, ofApp.getItem(key)] as const,
  )
  try {
    change()
  } catch (error) {
    console.warn('The choice of an app could not be stored', error)
    for (const [key, value] of before) {
      if (value === null) ofApp.removeItem(key)
      else ofApp.keep(key, value)
    }
    alerts.alert('Not Saved', 'Your choice could not be stored on this device.')
  }
}
