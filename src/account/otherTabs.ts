import { followStore } from '../core/followStore.ts'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { SESSION_KEY, userSession } from '../services/session.ts'
import { logOut } from '../shell/logOut.ts'
import { logoutEntry } from '../shell/logoutEntry.ts'

/** The app may be open in several tabs of a browser: who logs in or out in one does so in all. */
export function followOtherTabs(): void {
  const isAt = (name: string) => (key: string) => key === local.storageKey(name)
  // The session notices by itself when somebody looks at it.
  const look = () => userSession.isLoggedIn()
  // Before that: the login of a single tab, unless the session has ended with it, or begun.
  followStore(isAt('login_user'), ({ oldValue }) => {
    const { changes } = person
    const isLoggedIn = look()
    if (changes !== person.changes) return
    // A window that has slept hears of it late: the next one may be there by then.
    person.changed({ hasLeft: oldValue !== null })
    if (isLoggedIn || local.getItem('login_user') !== null) logoutEntry.show()
    else logOut()
  })
  // Whoever needs the password reads it at once, from memory.
  followStore(isAt('login_password'), () => void protectedStore.load('login_password'))
  followStore(isAt(SESSION_KEY), look)
  // Who leaves an app of the preview player empties the whole store.
  window.addEventListener('storage', ({ key }) => key === null && look())
}
