/** Refuses an action that follows too soon on the last one of the same name. */
export class Debounce {
  /** Times until which each name is refused. */
  windows = new Map<string, number>()

  /** True when the action must not run. Otherwise repeats are refused for the next `debounceMs`. */
  shouldPrevent(eventRef: string, { debounceMs = 500 }: { debounceMs?: number } = {}): boolean {
    if (!eventRef) {
      console.error('Debounce was not applied. eventRef is required.')
      return true
    }
    if (this.isRefused(eventRef)) return true
    this.windows.set(eventRef, Date.now() + debounceMs)
    return false
  }

  cancel(eventRef: string): void {
    this.windows.delete(eventRef)
  }

  isRefused(eventRef: string): boolean {
    if ((this.windows.get(eventRef) ?? 0) > Date.now()) return true
    this.windows.delete(eventRef)
    return false
  }
}

export const debounce = new Debounce()
