import { local } from '../local.ts'
import { protectedStore } from '../protectedStore.ts'

/** A value from the app's configuration that says where it comes from. */
export interface TypedValue {
  type: string
  value: unknown
}

export const resolveApi = {
  /** Request parameters; "user" and "pass" of type "app" are those of the tab login, empty when there was none. */
  resolveAPI(params: Record<string, TypedValue>): Record<string, unknown> {
    return Object.fromEntries(Object.entries(params).map(([name, typed]) => [name, resolve(typed)]))
  },
}

function resolve({ type, value }: TypedValue): unknown {
  if (type === 'app' && value === 'user') return local.getItem('login_user') ?? ''
  if (type === 'app' && value === 'pass') return protectedStore.getItem('login_password') ?? ''
  return value
}
