/** A handler of any arguments; what it returns matters to events that can be refused. */
export type Handler = (...args: never[]) => unknown

export type Listeners = Record<string, Handler | { fn: Handler; single?: boolean } | undefined>

/** The function of a listener that may be written in either form. */
export function handlerOf(listener: Listeners[string]): Handler | undefined {
  return typeof listener === 'function' ? listener : listener?.fn
}

interface Entry {
  fn: Handler
  single: boolean
}

/** Named events with handlers in the order of their registration. */
export class Observable {
  private readonly handlers = new Map<string, Entry[]>()

  on(event: string, fn: Handler, options: { single?: boolean } = {}): this {
    const entries = this.handlers.get(event) ?? []
    this.handlers.set(event, [...entries, { fn, single: options.single ?? false }])
    return this
  }

  /** Takes one handler off an event; without it, all of them. */
  off(event: string, fn?: Handler): this {
    this.handlers.set(
      event,
      (this.handlers.get(event) ?? []).filter((entry) => fn && entry.fn !== fn),
    )
    return this
  }

  /**
   * Tells every handler; false when one of them returned false or failed. A failure is reported, and the others are told
   * all the same. Anybody may fire any event by hand.
   */
  fire(event: string, ...args: unknown[]): boolean {
    let allowed = true
    for (const entry of this.handlers.get(event) ?? []) {
      if (entry.single) this.off(event, entry.fn)
      try {
        if ((entry.fn as (...all: unknown[]) => unknown)(...args) === false) allowed = false
      } catch (error) {
        allowed = false
        setTimeout(() => {
          throw error
        })
      }
    }
    return allowed
  }

  protected listen(listeners: Listeners | undefined): void {
    for (const [event, listener] of Object.entries(listeners ?? {})) {
      if (typeof listener === 'function') this.on(event, listener)
      else if (listener) this.on(event, listener.fn, { single: listener.single ?? false })
    }
  }
}
