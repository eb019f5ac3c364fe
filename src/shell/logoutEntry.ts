import { local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import { isSideNavigation, state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Description } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { localiseText } from '../ui/localiseText.ts'

/** The one way to log out that the navigation offers: a row of the more list or side menu, or a tab where there is none. */
export const logoutEntry = {
  /** Shows it to whoever can log out. Safe to call at any time. */
  show(): void {
    const { mainApp } = state
    if (isSomebodyLoggedIn() && logoutEntry.isListed()) addRow()
    if (!mainApp || isSideNavigation() || !needsTab()) return
    const card = mainApp.getComponent('logout_tab_id') ?? mainApp.add(logoutEntry.card())
    mainApp.tabOf(card)?.show()
  },

  hide(): void {
    const { mainApp, more_tab_panel: more } = state
    mainApp?.tabOf(mainApp.getComponent('logout_tab_id'))?.hide()
    more?.store?.removeAt(more.store.find('link', '#logout'))
  },

  /** Whether it has its place in the more list, and nowhere else. */
  isListed(): boolean {
    return Boolean(state.lock_is_in_app && state.app.tabs?.hasMore)
  },

  /** A new card for the bar. It is never shown: its button logs out. */
  card(): Description {
    const card = {
      id: 'logout_tab_id',
      tabType: 'logout_tab',
      iconCls: 'user',
      title: localiseText.getText('tabbar|tab|button|logout', { case: 'title' }),
      link: '#logout',
      name: 'logout',
      hidden: true,
    }
    return card
  },

  /** A new row for the more list. */
  row(): Tab {
    return {
      tab_id: '',
      tab_parent_id: '',
      name: 'logout',
      link: '#logout',
      label: localiseText.getText('tier|tab|button|logout', { case: 'title' }),
      cls: '',
      image: '',
      useIcon: `${state.json_AppearanceInfo?.CDN_ROOT_URL ?? ''}/app/icons/user.png`,
    }
  },
}

/** Somebody has logged in to the app, or to a tab with a login of its own. */
function isSomebodyLoggedIn(): boolean {
  return userSession.isLoggedIn() || Boolean(local.getItem('login_user'))
}

/** The preview of a customer system is left by its logout, whoever is logged in. */
function needsTab(): boolean {
  if (local.getItem('previewApp_loginType') === 'CRM') return true
  const isOffered = state.lock_is_in_app && !settings.appcode.includes('actionlist')
  return isSomebodyLoggedIn() && Boolean(isOffered) && !state.app.tabs?.hasMore
}

function addRow(): void {
  const store = state.more_tab_panel?.store
  if (!store || store.find('link', '#logout') >= 0) return
  store.add(logoutEntry.row())
}
