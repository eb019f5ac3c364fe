import { onPhone, shellQueue } from '../bridge/phone.ts'

/** The app is "none" until the phone is ready, then "launched", "active" in the foreground and "inactive" behind. */
interface AppStatus {
  previous?: string
  current: string
  /** Time of the change, in ms since 1970. */
  updated: number
}

interface AppStatusData {
  appState: AppStatus
  state: string
}

type AppStatusHandler = (event: { type: string }, data: AppStatusData) => void

/** Tells others when the app launches, comes to the foreground or leaves it. In a browser it never does. */
export class AppStatusReactor {
  appState: AppStatus = { current: 'none', updated: Date.now() }
  handlers: { name: string; handler: AppStatusHandler }[] = []

  /** Listens to the phone. */
  start(): void {
    shellQueue('vl_appStatusReactor_queue')
    onPhone('deviceready', () => this.update('launched'))
    onPhone('pause', () => this.update('inactive'))
    onPhone('resume', (event?: Event) => {
      // Browsers have one of this name, too, for a page that they wake. The shell's comes from a script.
      if (!event?.isTrusted) this.update('active')
    })
  }

  /** Adds a listener: `name` is "state_updated", or "state_updated_active" and the like for one state. */
  on(name: string, handler: AppStatusHandler): void {
    this.handlers.push({ name, handler })
  }

  /** Applies the changes that the native shell has queued. */
  process(): void {
    const queue = shellQueue('vl_appStatusReactor_queue')
    while (queue.length > 0) {
      const change = queue.shift() as { current?: unknown } | null
      if (typeof change?.current === 'string') this.update(change.current)
    }
  }

  timeSinceUpdate(): number {
    return Date.now() - this.appState.updated
  }

  update(current: string): void {
    if (current === this.appState.current) return
    this.appState = { previous: this.appState.current, current, updated: Date.now() }
    const data = { appState: this.appState, state: current }
    for (const type of ['state_updated', `state_updated_${current}`]) {
      for (const { handler } of this.handlers.filter(({ name }) => name === type)) handler({ type }, data)
    }
  }
}

export const appStatusReactor = new AppStatusReactor()
