import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { userSession } from '../services/session.ts'
import { logOut } from '../shell/logOut.ts'
import { logoutEntry } from '../shell/logoutEntry.ts'

/** The app may be open in several tabs of a browser: who logs in or out in one does so in all. */
export function followOtherTabs(): void {
  // The session notices by itself when somebody looks at it.
  const look = () => userSession.isLoggedIn()
  window.addEventListener('storage', ({ key, newValue }) => {
    const { changes } = person
    const isLoggedIn = look()
    // Whoever needs the password reads it at once, from memory.
    if (key === local.storageKey('login_password')) void protectedStore.load('login_password')
    // The login of a single tab, unless the session has ended with it, or begun.
    if (key !== local.storageKey('login_user') || changes !== person.changes) return
    person.changed({ hasLeft: newValue === null })
    // A window that has slept hears of it late.
    if (isLoggedIn || local.getItem('login_user') !== null) logoutEntry.show()
    else logOut()
  })
  // The browser's way back brings a page as it was left, and tells it nothing of what has happened since.
  window.addEventListener('pageshow', look)
}
