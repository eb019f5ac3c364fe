const waiting: (() => void)[] = []

/** What the start may be waiting for tells it here that it has come, or that it won't: the start then looks at once. */
export const arrivals = {
  tell(): void {
    for (const resolve of waiting.splice(0)) resolve()
  },

  /** Resolves at the next of them. */
  next: (): Promise<void> => new Promise((resolve) => waiting.push(resolve)),
}
