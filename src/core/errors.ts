export const errors = {
  /** Reports an error like one that nobody has caught, and lets the caller go on. */
  report(error: unknown): void {
    setTimeout(() => {
      throw error
    })
  },
}
